/*
 * Draws a card in two steps, first a rarity by the odds of the pool and then one of its cards with
 * equal chances. The constructor reads the tables, so Draw only picks from what it kept.
 * PayForSurplus turns copies that no limit break needs into dollars.
 */
#include "tools/homeserver/CardDraw.h"

#include <algorithm>
#include <array>

#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletLimitBreak.pb.h"
#include "proto/tables/CardPool.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "tools/homeserver/Chance.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {

CardDraw::CardDraw(const Site& site, int poolId, int bestRankId) {
  const auto pool = RowOf<::CardPool::Store>(site, poolId);
  const auto cards = Rows<::BulletData::Store>(site);
  int rarity = 0;
  for (const double chance : {pool.n(), pool.r(), pool.sr(), pool.ur()}) {
    Rarity drawn{.chance = chance};
    for (const auto& card : cards) {
      if (card.rarity() == rarity && card.unlockrank() <= bestRankId) drawn.cardIds.push_back(card.id());
    }
    // A rarity without cards is left out, so DrawIndex never gets 0, and the others share its
    // chance. Of the weights 70, 20, 8 and 2 without the last, the first is drawn in 70 of 98
    // cases.
    if (chance > 0 && !drawn.cardIds.empty()) rarities.push_back(std::move(drawn));
    ++rarity;
  }
  if (rarities.empty()) throw Refusal(::enm::ERROR_DB_INCONSISTENCY, fmt::format("pool {} has no cards", poolId));
}

int CardDraw::Draw() const {
  std::vector<double> chances;
  for (const Rarity& rarity : rarities) chances.push_back(rarity.chance);
  const std::vector<int>& ids = rarities[DrawByWeight(chances)].cardIds;
  return ids[DrawIndex(ids.size())];
}

int64_t PayForSurplus(const Site& site, Assets& assets, const ::common::Bullet& card, int newCopies) {
  const int rarity = RowOf<::BulletData::Store>(site, card.bulletid()).rarity();
  int needed = 0;
  for (const auto& step : Rows<::BulletLimitBreak::Store>(site)) {
    if (step.rarity() == rarity) needed = std::max(needed, step.requirednum());
  }
  const auto row = Tuning(site, "GACHA_01");
  const auto price = int64_t(std::array{row.param01(), row.param02(), row.param03(), row.param04()}.at(rarity));
  // The count must already include the new copies. If 5 are needed and 3 are new, a count of 7
  // pays for 2. A count of 9 pays for 3 and not 4, since older copies are no part of this draw.
  const int64_t dollars = std::clamp(card.count() - needed, 0, newCopies) * price;
  assets.GiveDollars(dollars);
  return dollars;
}

}  // namespace Qel::Serving
