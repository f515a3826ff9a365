#pragma once

#include <limits>
#include <span>
#include <vector>

#include "battle/session/UserContext.h"

namespace Qel {
class PlayerShared;
}

// The order of the participants at the end of a battle. Only a player who has once held the gold that their battle rank
// asks for gets a place. The survivors come first, by their gold; then the knocked out, by the most that they have
// held.
namespace Qel::Ranking {

inline constexpr int32_t ResultRankInvalid = 0;
inline constexpr int32_t ResultRankOutOfRange = std::numeric_limits<int32_t>::max();
inline constexpr int32_t ResultMvpRank = 1;
inline constexpr int32_t InBattleLowestRank = 51;
inline constexpr int32_t RankInValueFallback = 50000;

// The gold that a player of this battle rank must reach to get a place.
int32_t GetPlayerRankInValue(int32_t rankId);
// Whether the player has held that gold. Nobody else gets a place, however long they stay.
bool HasReachedRankInValue(const PlayerShared& player);

// Whether a result has a place in the ranking. It has none if its player never held enough gold, or isn't ranked yet.
inline bool HasPlace(const Packet::PlayerResult& result) {
  return result.rank != ResultRankInvalid && result.rank != ResultRankOutOfRange;
}

// Gives each context its rank, names the MVP, and puts the best first.
void CalculateResultRanks(std::vector<Battle::UserContext>& contexts);
// Puts contexts that have their ranks into the same order.
void SortByRank(std::vector<Battle::UserContext>& contexts);

// The place of a player who leaves before the end, counted up from InBattleLowestRank. Unlike at the end, the player
// must have held more than their rank asks for. `dead` is in the order of the deaths.
int32_t RankAmongTheDead(std::span<const Battle::UserContext> dead, int32_t objectId);

}  // namespace Qel::Ranking
