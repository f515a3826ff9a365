#pragma once

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/AttackParam.h"
#include "battle/protocol/values/DroneState.h"

namespace Qel::Packet {

// One drone in a snapshot.
struct DroneSync {
  static constexpr MessageType Type = MessageType::DroneSync;

  int32_t objectId = 0;
  int32_t enemyTypeIndex = 0;
  Maybe<Vec3> position;
  Half rotationY;
  int32_t attackTargetId = 0;  // 0 for none
  DroneState state{};
  int32_t hp = 0;
  int32_t maxHp = 0;
  int32_t gold = 0;
  bool onCombat = false;     // it entered combat since its previous record
  bool isAttacking = false;  // it fired since its previous record
  Maybe<Vec3> targetPosition;
  List<Shared<StatusEffect>> statusEffects;
  Shared<AttackParam> causeOfDying;  // never filled
  Shared<AttackParam> causeOfDeath;  // never filled

  bool operator==(const DroneSync&) const = default;
};

}  // namespace Qel::Packet
