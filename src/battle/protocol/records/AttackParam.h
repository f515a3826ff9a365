#pragma once

#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/StatusEffect.h"
#include "battle/protocol/records/Vectors.h"
#include "battle/protocol/values/AttackKinds.h"

namespace Qel::Packet {

// One attack as the server resolved it.
struct AttackParam {
  int32_t id = 0;  // never filled
  int32_t ownerId = 0;
  int32_t senderId = 0;
  int32_t teamId = 0;  // never filled
  Maybe<Vec3> from;
  Maybe<Vec3> to;
  float power = 0;
  int32_t finalPower = 0;  // the damage dealt
  int32_t gold = 0;
  float distanceToDamageRate = 0;
  int32_t attr = 0;  // of AttackAttr
  AttackReaction damageReaction{};
  Maybe<Vec3> force;
  Maybe<Vec3> hitPosition;       // absent for an attack without one
  Maybe<Vec3> stageHitPosition;  // never filled
  HitSpot hitSpot{};
  HitDirection hitDirection{};
  Half hitStopTime;
  Half hitStopSpeed;
  int32_t hitNum = 0;
  DamageEffectType effectType{};
  List<Shared<StatusEffect>> statusEffects;
  int32_t cardCopyableSlotIndex = 0;  // -1 for none
  float addAtkBuff = 0;

  bool operator==(const AttackParam&) const = default;
};

}  // namespace Qel::Packet
