/*
 * Each late step moves the preview to the thrower and sets its angle and speed rate, before the
 * base class computes the curve whose hit places the landing mark.
 */
#include "battle/kits/emma/GrenadeOrbit.h"

#include "battle/cockpit/Cockpit.h"
#include "battle/player/PlayerShared.h"
#include "engine/base/Curve.h"
#include "engine/fields/Fields.h"

namespace Qel {

namespace {

const Registered<GrenadeOrbit> grenadeOrbitClass;

}  // namespace

void GrenadeOrbit::Fields(FieldVisitor& f) {
  ParabolicOrbit::Fields(f);
  f("fxBoundPoint", fxBoundPoint);
}

void GrenadeOrbit::LateStep() {
  if (player) {
    const Quat heading = player->GetOwnerRotation();
    object->SetPose(player->GetOwnerPosition() + heading * positionOffset, heading);
    // Looking up is a negative pitch: a weaponAngle of 15 and a pitch of -10 give 25 degrees above
    // the horizontal.
    initialAngle = weaponAngle - (player->cockpit ? DeltaAngle(0, player->cockpit->lookPointEulerAngles.x) : 0);
    if (curveAngleToInitialVelocityRate) initialSpeedRate = curveAngleToInitialVelocityRate->Evaluate(initialAngle);
  }
  ParabolicOrbit::LateStep();
  fxBoundPoint->SetActive(IsHitCollision());
  if (IsHitCollision()) fxBoundPoint->SetPose(raycastHit.point, FromToRotation(Axis::Forward, raycastHit.normal));
}

}  // namespace Qel
