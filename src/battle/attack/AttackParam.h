#pragma once

#include <optional>
#include <vector>

#include "battle/protocol/values/AttackKinds.h"
#include "battle/status/StatusEffect.h"
#include "engine/base/Math.h"
#include "engine/base/Recycled.h"
#include "engine/object/Ref.h"

namespace Qel {

class SceneObject;
struct Curve;
namespace Packet {
struct AttackParam;
}

// One attack: who strikes, how hard, from where, and with what side effects. A plain value. A weapon fills it, an
// attack volume carries it, and each target completes a copy of its own.
struct AttackParam {
  static AttackParam FromPacket(const Packet::AttackParam& packet);
  void ToPacket(Packet::AttackParam& packet) const;

  bool Has(AttackAttr bit) const { return attr & static_cast<int32_t>(bit); }
  template <std::same_as<AttackAttr>... Bits>
  void Add(Bits... bits) {
    attr |= (static_cast<int32_t>(bits) | ...);
  }

  Vec3 CurrentPosition() const;
  // False for a fall, and for each dose of a poison or a burn: no weapon strikes then.
  bool IsBlow() const { return !Has(AttackAttr::FallDamage) && !Has(AttackAttr::Poison) && !Has(AttackAttr::Burn); }
  // Zero for an attack that spreads from a point.
  Vec3 Direction() const { return Normalized(to - from); }
  // Notes where the attack has landed, and what its distance does to the damage and to the number of hits.
  void SetHitPosition(const Vec3& position);

  int32_t ownerObjectId = 0;   // the player or drone to whom the attack counts
  int32_t senderObjectId = 0;  // the object that delivered it
  float power = 0;
  float addAtkBuff = 0;  // counts with NeedCalculateAtkBuff
  float goldDropRate = 0;
  int32_t gold = 0;  // moved from the target to the attacker
  AttackReaction damageReaction = AttackReaction::Normal;
  Vec3 force;  // the push, with z along the attack; the target turns it into the world
  float hitStopTime = 0;
  float hitStopSpeed = 0;
  Vec3 from;
  Vec3 to;
  Ref<SceneObject> parent;  // the attack moves with it
  int32_t attr = 0;         // of AttackAttr
  HitSpot hitSpot = HitSpot::Default;
  HitDirection hitDirection = HitDirection::Default;
  RecycledVector<Battle::StatusEffect> statusEffects;  // each victim gets a copy

  // Both curves lie in a settings asset and may be null. They run over the distance divided by `range`.
  float range = 0;
  const Curve* curveDistanceToDamageRate = nullptr;
  const Curve* curveDistanceToHitNum = nullptr;

  bool hasAdditionEffect = false;  // the attacker's riders may add a second hit
  bool isAdditional = false;       // this is such a second hit
  int32_t cardCopyableSlotIndex = -1;

  // The target fills these.
  std::optional<Vec3> hitPosition;
  float distanceToDamageRate = 1;
  int32_t hitNum = 1;
  int32_t finalPower = 0;
  int32_t attackerDoHpDamage = 0;  // the life that was really lost
  DamageEffectType effectType = DamageEffectType::Default;
};

}  // namespace Qel
