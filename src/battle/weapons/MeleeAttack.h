#pragma once

#include "battle/attack/AttackShape.h"
#include "battle/weapons/Weapon.h"

// The strike that a player makes by letting go of the aim while a target is within reach.

namespace Qel {

struct MeleeAttackData : WeaponData {
  void Fields(FieldVisitor& f);

  AttackShape shape = AttackShape::Fan;
  float range = 0;  // within which a target is looked for
  float radius = 0;
  float fanAngle = 0;  // the whole opening; 0 is all around
  float fanHeight = 0;
  float hitInterval = 0;
  float duration = 0;
  HitData hit;
};

class WeaponMeleeAttackShared : public Weapon {
 public:
  const MeleeAttackData& MeleeData() const { return static_cast<const MeleeAttackData&>(Data()); }
  float Range() const override { return Buffed(MeleeData().range); }
  // Whether the target is near enough, and within the strike's opening.
  bool CanReach(const AimTarget& target) const;

  void OnTimelineEventCancelable(int32_t) override { cancelable = true; }
  void OnChangedPlayerState(PlayerStateId state, PlayerStateId previous) override;
  void UpdateAimIntel(KeyInput& key, float deltaTime) override;

 private:
  bool cancelable = false;
};

}  // namespace Qel
