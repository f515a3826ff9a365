#pragma once

#include "core/helpers/Numbers.h"
#include "engine/frame/Time.h"

namespace Qel {

// Converts a smoothing factor that is defined for 1/60 s to the factor for the current frame, so that smoothing feels
// the same at every frame rate.
inline float FrameBlend(float shareAtSixty) { return shareAtSixty > 0 ? ShareOfStep(shareAtSixty, Time::Delta()) : 0; }

}  // namespace Qel
