/*
 * Sorts the participants of a battle by a composite key and hands out places from it. Players who
 * reached their target gold are numbered from 1, and the rest share one out-of-range value. A
 * separate count among the dead gives a place to somebody who leaves early.
 */
#include "battle/result/Ranking.h"

#include <algorithm>
#include <tuple>

#include "battle/player/PlayerShared.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "proto/tables/BattleRank.pb.h"

namespace Qel::Ranking {
namespace {

bool IsBelowTarget(const Battle::UserContext& context) {
  return context.result.highestGold < GetPlayerRankInValue(context.userData.battleRankId);
}

// The smaller key is the better one.
auto OrderKey(const Battle::UserContext& context) {
  const auto mostFirst = [](int32_t value) { return -int64_t(value); };
  const Packet::PlayerResult& done = context.result;
  const bool isBelowTarget = IsBelowTarget(context);
  // False sorts before true, so those with a place come first and the survivors lead among them.
  // Current gold counts just for these survivors: one with 80000 now and a highest of 90000 beats
  // another with 70000 and 120000.
  return std::tuple(isBelowTarget, done.isDead, mostFirst(isBelowTarget || done.isDead ? 0 : done.gold),
                    mostFirst(done.highestGold), mostFirst(done.killNum), mostFirst(done.totalDoDamage),
                    done.selfDroppedGold, mostFirst(done.eliteKillNum), mostFirst(done.atmDestroyedCount),
                    mostFirst(done.droneKillNum), done.shieldBreakCount);
}

}  // namespace

int32_t GetPlayerRankInValue(int32_t rankId) {
  const auto* rank = BattleRankCatalog::I()->FindById(rankId);
  return rank ? int32_t(rank->ratingtargetdollar()) : RankInValueFallback;
}

bool HasReachedRankInValue(const PlayerShared& player) {
  return player.result.maxGetGold >= GetPlayerRankInValue(player.userData.battleRankId);
}

void CalculateResultRanks(std::vector<Battle::UserContext>& contexts) {
  std::ranges::stable_sort(contexts, {}, OrderKey);
  int32_t next = ResultMvpRank;
  for (Battle::UserContext& context : contexts) {
    // Those below their target are sorted last, so the places have no gaps. If nobody reached it,
    // there is no MVP.
    context.result.rank = IsBelowTarget(context) ? ResultRankOutOfRange : next++;
    context.result.isMvp = context.result.rank == ResultMvpRank;
  }
}

void SortByRank(std::vector<Battle::UserContext>& contexts) {
  std::ranges::stable_sort(contexts, {}, [](const Battle::UserContext& context) {
    return std::pair(context.result.rank, OrderKey(context));
  });
}

int32_t RankAmongTheDead(std::span<const Battle::UserContext> dead, int32_t objectId) {
  const auto own = std::ranges::find(dead, objectId, [](const auto& context) { return context.result.objectId; });
  if (own == dead.end()) return ResultRankInvalid;
  if (own->result.highestGold <= GetPlayerRankInValue(own->userData.battleRankId)) return ResultRankOutOfRange;

  const auto worstFirst = [](const Battle::UserContext& context) {
    // With less gold held, an earlier death or a later goldGetTime, a player is worse; the address
    // settles ties. If two of the dead are worse, the place is 51 - 2 = 49.
    return std::tuple(context.result.highestGold, context.result.deadTime, -context.result.goldGetTime, &context);
  };
  const auto isWorse = [&](const Battle::UserContext& other) { return worstFirst(other) < worstFirst(*own); };
  return InBattleLowestRank - int32_t(std::ranges::count_if(dead, isWorse));
}

}  // namespace Qel::Ranking
