#pragma once

#include "battle/protocol/records/BattleResult.h"
#include "battle/session/UserData.h"

namespace Qel {
class PlayerShared;
}

namespace Qel::Battle {

// One participant at the end of a battle: who they are and how it went. Bots have no user id, so a context is known
// by the object id in its result.
struct UserContext {
  static UserContext FromPlayer(const PlayerShared& player);
  // The packet has user data.
  static UserContext FromPacket(const Packet::PlayerResult& packet);

  UserData userData;
  Packet::PlayerResult result;
};

}  // namespace Qel::Battle
