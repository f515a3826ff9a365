#pragma once

#include "battle/kits/emma/ParabolicOrbit.h"

namespace Qel {

class PlayerShared;
struct Curve;

// The preview of a throw: it follows the thrower and the camera's pitch, and marks the landing point. It only shows:
// the thrown object flies by physics.
class GrenadeOrbit : public ParabolicOrbit {
 public:
  static constexpr const char* EffectPath = "Fx/battle_common/fx_grenade_orbit";

  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  Ref<PlayerShared> player;
  const Curve* curveAngleToInitialVelocityRate = nullptr;  // it lies in the weapon's record
  Vec3 positionOffset;                                     // in the thrower's space
  float weaponAngle = 0;                                   // above the camera's direction

 private:
  Ref<SceneObject> fxBoundPoint;  // it is turned to face along the surface's normal
};

}  // namespace Qel
