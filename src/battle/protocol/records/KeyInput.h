#pragma once

#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/Vectors.h"
#include "battle/protocol/values/KeyFlag.h"

namespace Qel::Packet {

// A player's input in one step.
struct KeyInput {
  Maybe<Vec2> screenDirection;
  float screenDistance = 0;
  Maybe<Vec3> worldDirection;
  Maybe<Vec2> screenDirectionFlick;  // never filled
  Maybe<Vec3> worldDirectionFlick;
  Maybe<Vec2> targetRotation;  // y is the yaw
  Maybe<Vec2> attackRotation;
  Maybe<Vec2> cameraRotation;  // never filled
  float actionRotationY = 0;
  int32_t flag = 0;                 // of KeyFlag
  int32_t changeCardSlotIndex = 0;  // a bit for each card slot that was triggered
  int32_t emotionId = 0;
  int32_t localHitObjectId = 0;  // what the local weapon saw itself hit; -1 for nothing
  int32_t gangActionRequestId = 0;
  int32_t gangActionInputId = 0;
  int32_t gangSkillRequestId = 0;

  bool operator==(const KeyInput&) const = default;
};

}  // namespace Qel::Packet
