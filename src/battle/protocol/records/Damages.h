#pragma once

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/AttackParam.h"

namespace Qel::Packet {

// The attacks that one object took since the last batch.
struct Damage {
  int32_t objectId = 0;
  List<Shared<AttackParam>> attackParams;

  bool operator==(const Damage&) const = default;
};

// A batch of hits. It is sent twice; a BatchWindow lets it through once.
struct Damages {
  static constexpr MessageType Type = MessageType::Damages;

  int32_t frame = 0;  // the number of the batch, from 1
  List<Shared<Damage>> damages;

  bool operator==(const Damages&) const = default;
};

}  // namespace Qel::Packet
