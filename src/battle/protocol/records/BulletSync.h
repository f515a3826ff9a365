#pragma once

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/Vectors.h"
#include "battle/protocol/values/BulletType.h"

namespace Qel::Packet {

// One spawned object in a snapshot. Each type gives `targetId`, `state` and the lists its own meaning.
struct BulletSync {
  static constexpr MessageType Type = MessageType::BulletSync;

  BulletType type{};
  int32_t objectId = 0;
  int32_t ownerId = 0;
  int32_t targetId = 0;
  int32_t state = 0;  // negative while it ends
  int32_t time = 0;   // never filled
  Maybe<Vec3> position;
  Maybe<Vec3> rotation;  // Euler angles
  Maybe<Vec3> initialVelocity;
  Maybe<Vec3> initialTorque;
  List<int32_t> numbers;
  List<float> values;

  bool operator==(const BulletSync&) const = default;
};

}  // namespace Qel::Packet
