#pragma once

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/Vectors.h"
#include "battle/protocol/values/TreasureChestKinds.h"

namespace Qel::Packet {

// One chest in a snapshot.
struct TreasureChestSync {
  static constexpr MessageType Type = MessageType::TreasureChestSync;

  int32_t objectId = 0;
  TreasureChestType tier{};
  bool isShowIcon = false;
  bool isShowSign = false;
  int32_t goldValue = 0;
  int32_t goldDropNum = 0;
  float unlockTime = 0;
  int32_t time = 0;  // never filled
  Maybe<Vec3> position;
  Maybe<Vec2> rotation;  // pitch and yaw
  TreasureChestState state{};
  Half duration;  // never filled
  int32_t hp = 0;
  int32_t maxHp = 0;
  Half progress;  // towards unlockTime
  List<int32_t> playerIds;

  bool operator==(const TreasureChestSync&) const = default;
};

}  // namespace Qel::Packet
