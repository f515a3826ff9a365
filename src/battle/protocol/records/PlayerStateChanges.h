#pragma once

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/AttackParam.h"
#include "battle/protocol/records/KeyInput.h"
#include "battle/protocol/values/PlayerFlags.h"
#include "battle/protocol/values/PlayerStateId.h"

namespace Qel::Packet {

// A player's state was assigned.
struct PlayerStateChange {
  int32_t objectId = 0;
  int32_t frame = 0;  // the player's update count, which orders its changes
  PlayerStateId state{};
  int32_t stateChangeCount = 0;
  int32_t flags = 0;  // of PlayerFlag
  Maybe<Vec3> position;
  Half rotationY;
  int32_t targetId = 0;  // -1 for none
  Maybe<Vec2> lookPointEulerAngles;
  Maybe<KeyInput> keyInput;
  Shared<AttackParam> causeOfDying;  // only while knocked out

  bool operator==(const PlayerStateChange&) const = default;
};

// The changes near a viewer since the last report; they travel between the snapshots.
struct PlayerStateChanges {
  static constexpr MessageType Type = MessageType::PlayerStateChanges;

  List<Shared<PlayerStateChange>> values;

  bool operator==(const PlayerStateChanges&) const = default;
};

}  // namespace Qel::Packet
