/*
 * Hands the zoom and recoil settings of a weapon's shot to a field visitor, each under a fixed
 * name that is written out separately from the member's own.
 */
#include "battle/cockpit/AttackCameraEffect.h"

#include "engine/fields/Fields.h"

namespace Qel {

void AttackCameraEffect::Fields(FieldVisitor& f) {
  f("useZoom", useZoom);
  f("zoomPower", zoomPower);
  f("zoomDuration", zoomDuration);
  f("zoomIntensity", zoomIntensity);
  f("useRecoil", useRecoil);
  f("recoilDegree", recoilDegree);
  f("recoilRemainingDegreeMax", recoilRemainingDegreeMax);
  f("recoilDuration", recoilDuration);
  f("recoilPowerIntensity", recoilPowerIntensity);
  f("recoilRemainingPowerIntensity", recoilRemainingPowerIntensity);
}

}  // namespace Qel
