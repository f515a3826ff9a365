#pragma once

#include "engine/volume/VolumeComponent.h"

namespace Qel {

// The faults of an analogue television. It is drawn with the other effects of CustomPostProcessing.h.
struct AnalogGlitchVolume : VolumeComponent {
  bool IsActive() const { return active && *scanLineJitter + *verticalJump + *horizontalShake + *colorDrift > 0; }

  VolumeParameter<float> scanLineJitter{this, "scanLineJitter", 0, 0, 1};
  VolumeParameter<float> verticalJump{this, "verticalJump", 0, 0, 1};
  VolumeParameter<float> horizontalShake{this, "horizontalShake", 0, 0, 1};
  VolumeParameter<float> colorDrift{this, "colorDrift", 0, 0, 1};
};

}  // namespace Qel
