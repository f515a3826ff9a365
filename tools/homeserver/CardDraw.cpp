#include "tools/homeserver/CardDraw.h"

#include "proto/tables/BulletData.pb.h"
#include "proto/tables/CardPool.pb.h"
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

}  // namespace Qel::Serving
