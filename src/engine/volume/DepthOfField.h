#pragma once

#include "engine/volume/VolumeComponent.h"

namespace Qel {

class CameraFrame;

enum class DepthOfFieldMode {
  Off,
  Gaussian,  // blurs what is far away
  Bokeh,     // as a lens does, before and behind what it focuses on
};

// Blurs by distance.
struct DepthOfField : VolumeComponent {
  void Draw(CameraFrame& frame) const;

  VolumeParameter<DepthOfFieldMode> mode{this, "mode"};
  // Gaussian: the blur grows between these two distances.
  VolumeParameter<float> start{this, "start", 10, 0};
  VolumeParameter<float> end{this, "end", 30, 0};
  VolumeParameter<float> maxRadius{this, "maxRadius", 1, 0.5f, 1.5f};
  // Bokeh.
  VolumeParameter<float> focusDistance{this, "focusDistance", 10, 0.1f};
  VolumeParameter<float> focalLength{this, "focalLength", 50, 1, 300};  // millimetres
  VolumeParameter<float> aperture{this, "aperture", 5.6f, 1, 32};       // the f-number
};

}  // namespace Qel
