#pragma once

#include "battle/protocol/records/WorldSnapshot.h"
#include "battle/settings/BattleParamSettings.h"

namespace Qel {

// Null if the snapshot has no such player.
const Packet::PlayerSync* FindPlayerSync(const Packet::WorldSnapshot& snapshot, int32_t objectId);

enum class FarPlayers { Omit, Include };

// The part of the world that is seen from the player `centerObjectId`: what lies in the grid cells around it, all
// chests, and what everybody must know of. All of the world if there is no such player, and before and after a match.
// The records are shared with `complete`, and keep their order, so that a delta finds them where they were.
Packet::Shared<Packet::WorldSnapshot> CreatePartialWorldSnapshot(const Packet::Shared<Packet::WorldSnapshot>& complete,
                                                                 int32_t centerObjectId, FarPlayers farPlayers,
                                                                 const BattleParamSettings::Environment& limits);

}  // namespace Qel
