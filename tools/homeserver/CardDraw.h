#pragma once

#include <vector>

#include "tools/homeserver/Assets.h"

namespace Qel::Serving {

// Draws cards by the odds of a row of CardPool, among those whose rank the player has reached.
class CardDraw {
 public:
  CardDraw(const Site& site, int poolId, int bestRankId);

  int Draw() const;  // the id of a card

 private:
  struct Rarity {
    double chance;
    std::vector<int> cardIds;
  };
  std::vector<Rarity> rarities;
};

// Pays for those of the newest copies that no limit break needs, and returns how much.
int64_t PayForSurplus(const Site& site, Assets& assets, const ::common::Bullet& card, int newCopies);

}  // namespace Qel::Serving
