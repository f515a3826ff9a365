#pragma once

#include "engine/base/Math.h"

namespace Qel {

// A jump that covers `distance` in `flightTime`, and comes down at the height at which it began. Its vectors are in
// the jumper's space, with z ahead.
struct Leap {
  Vec3 VelocityAt(float time) const { return {0, gravity * (flightTime / 2 - time), distance / flightTime}; }
  Vec3 OffsetAt(float time) const { return VelocityAt(time / 2) * time; }

  float distance = 0;
  float flightTime = 1;
  float gravity = 0;
};

}  // namespace Qel
