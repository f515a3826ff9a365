#pragma once

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/Vectors.h"

namespace Qel::Packet {

// A spectator tells whom it watches.
struct AudienceUpdate {
  static constexpr MessageType Type = MessageType::AudienceUpdate;

  int32_t frame = 0;     // the spectator's own counter, which orders the updates
  int32_t objectId = 0;  // 0 for nobody

  bool operator==(const AudienceUpdate&) const = default;
};

// A player's navigation goal, which the server relays to the team.
struct MapPinSync {
  static constexpr MessageType Type = MessageType::MapPinSync;

  int32_t objectId = 0;  // to the server, the pin's owner; from it, the receiving player
  int32_t time = 0;
  Maybe<Vec3> position;
  bool isClear = false;

  bool operator==(const MapPinSync&) const = default;
};

// The objects that the server has destroyed.
struct ObjectDestroy {
  static constexpr MessageType Type = MessageType::ObjectDestroy;

  List<int32_t> objectIds;

  bool operator==(const ObjectDestroy&) const = default;
};

// A developer's command. Nobody sends it.
struct DebugMessage {
  static constexpr MessageType Type = MessageType::DebugMessage;

  int64_t userId = 0;
  Text command;
  List<Text> str;
  List<int32_t> value;
  List<float> param;

  bool operator==(const DebugMessage&) const = default;
};

}  // namespace Qel::Packet
