#pragma once

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/Vectors.h"
#include "battle/protocol/values/ItemState.h"

namespace Qel::Packet {

// One gold item in a snapshot.
struct ItemSync {
  static constexpr MessageType Type = MessageType::ItemSync;

  int32_t objectId = 0;
  Maybe<Vec3> position;
  Maybe<Vec2> rotation;  // pitch and yaw
  ItemState state{};
  Maybe<Vec3> jumpVelocity;  // only in the state Init
  int32_t goldValue = 0;
  int32_t targetId = 0;  // who collects it; 0 for nobody

  bool operator==(const ItemSync&) const = default;
};

}  // namespace Qel::Packet
