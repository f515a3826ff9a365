#pragma once

#include "engine/base/Math.h"
#include "engine/frame/Time.h"

namespace Qel {

// Converts a smoothing factor that is defined for 1/60 s to the factor for the current frame, so that smoothing feels
// the same at every frame rate.
inline float FrameBlend(float shareAtSixty) {
  if (shareAtSixty >= 1) return 1;
  return shareAtSixty > 0 ? 1 - std::pow(1 - shareAtSixty, Time::Delta() * 60) : 0;
}

}  // namespace Qel
