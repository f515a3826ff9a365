#pragma once

#include <vector>

#include "proto/Forward.h"

namespace Battle {
class PlayerScore;
}
namespace Qel {
class PlayerShared;
}
namespace Qel::Battle {
struct ResultCounters;
struct UserData;
}  // namespace Qel::Battle

// The home server's records in the battle's terms, and back. They fail as those of online/net/ProtocolEx.h do.
namespace Qel::ProtocolEx {

// These two fill in the name, the look, the cards and the rank; the rest is the caller's.
// The logged-in player with the main deck. Its levels are those of the collection in UserData, which is fresher than
// `user`, and the lowest for a card that isn't there. There are levels for four slots at least.
Battle::UserData ToBattleUser(const ::common::User& user);
// Another fighter, or a bot.
Battle::UserData ToBattleUser(const ::common::BattleInitInfo_Player& player,
                              const std::vector<::common::BattleBullet>& bullets);
// Fractions are rounded down; what is too large becomes the largest number, and NaN 0.
::Battle::PlayerScore_BattleScore ToBattleScore(const Battle::ResultCounters& result);
// What the home server is told of a fighter who has been ranked. One who has left a bot in their place has exited.
::Battle::PlayerScore Build(const PlayerShared& player);

}  // namespace Qel::ProtocolEx
