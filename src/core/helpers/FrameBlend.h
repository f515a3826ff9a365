#pragma once

#include "engine/base/Math.h"
#include "engine/frame/Time.h"

namespace Qel {

// Settings name the share of the way that an eased value goes in a sixtieth of a second. This returns the share for
// the present frame, so that the easing feels the same at every frame rate.
inline float FrameBlend(float shareAtSixty) {
  if (shareAtSixty >= 1) return 1;
  return shareAtSixty > 0 ? 1 - std::pow(1 - shareAtSixty, Time::Delta() * 60) : 0;
}

}  // namespace Qel
