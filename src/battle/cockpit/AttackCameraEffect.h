#pragma once

#include "engine/base/Curve.h"

namespace Qel {

class FieldVisitor;

// How a weapon's shot moves the camera. The curves run over 0 to 1 of their duration.
struct AttackCameraEffect {
  void Fields(FieldVisitor& f);

  bool useZoom = false;
  float zoomPower = 0;  // metres forward
  float zoomDuration = 0.15f;
  Curve zoomIntensity = Curve::Through({{0, 0}, {0.2f, 1}, {1, 0}});

  bool useRecoil = false;
  float recoilDegree = 0;               // by which the view rises
  float recoilRemainingDegreeMax = -1;  // how much of the kick before is carried over; negative means all
  float recoilDuration = 0.2f;
  Curve recoilPowerIntensity = Curve::Through({{0, 0}, {0.2f, 1}, {1, 0}});
  Curve recoilRemainingPowerIntensity = Curve::Through({{0, 0}, {1, -1}});  // -1 takes the carried kick back
};

}  // namespace Qel
