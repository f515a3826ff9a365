#pragma once

#include "battle/protocol/fields/Fields.h"
#include "core/game/Skill.h"

namespace Qel::Packet {

// An effect that sits on a player or a drone, or that an attack carries.
struct StatusEffect {
  Game::Skill::Id type{};
  int32_t createId = 0;  // unique in the battle: it matches the effect from snapshot to snapshot
  int32_t targetId = 0;
  int32_t ownerId = 0;
  int32_t senderId = 0;
  int32_t slotIndex = 0;  // the card that it comes from; -1 for none
  bool enable = false;
  float duration = 0;  // negative: without end
  float timeCount = 0;
  List<float> param;

  bool operator==(const StatusEffect&) const = default;
};

}  // namespace Qel::Packet
