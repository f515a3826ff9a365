#pragma once

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/KeyInput.h"
#include "battle/protocol/values/PlayerFlags.h"
#include "battle/protocol/values/TeamSurvivalProgress.h"

namespace Qel::Packet {

// What a client reports about its own player in each frame.
struct PlayerUpdate {
  static constexpr MessageType Type = MessageType::PlayerUpdate;

  int32_t objectId = 0;
  int32_t localTimeCount = 0;
  Maybe<Vec3> position;
  Maybe<Vec2> rotation;              // y is the yaw
  Maybe<Vec2> targetRotation;        // never filled
  int32_t attackTargetId = 0;        // -1 for none
  Maybe<Vec2> lookPointEulerAngles;  // absent without a cockpit
  Maybe<KeyInput> key;
  TeamSurvivalProgress battleProgress{};
  int32_t flag = 0;  // of ClientFlag
  bool isDeadLeaveRoom = false;

  // A button that goes down or up does not wait for the next batch.
  bool IsImmediateSendChange(const PlayerUpdate& previous) const {
    return key.OrDefault().flag != previous.key.OrDefault().flag;
  }
  bool HasOnlyFiniteNumbers() const;
  bool operator==(const PlayerUpdate&) const = default;
};

// The updates since the last batch, oldest first.
struct PlayerUpdates {
  static constexpr MessageType Type = MessageType::PlayerUpdates;

  List<Shared<PlayerUpdate>> playerUpdates;

  bool operator==(const PlayerUpdates&) const = default;
};

}  // namespace Qel::Packet
