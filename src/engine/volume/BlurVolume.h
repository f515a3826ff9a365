#pragma once

#include "engine/volume/VolumeComponent.h"

namespace Qel {

class CameraFrame;

// A Gaussian blur of the whole picture, before the other effects. On a camera that draws above others it blurs their
// picture too: that is how the interface blurs all that lies under a dialog.
struct BlurVolume : VolumeComponent {
  bool IsActive() const { return active && (*blurSize > 0 || *blurIteration > 0); }
  void Draw(CameraFrame& frame) const;

  VolumeParameter<int> downsample{this, "downsample", 0, 0, 2};  // halvings of the picture: 2 costs a sixteenth of 0
  VolumeParameter<float> blurSize{this, "blurSize", 0, 0, 10};
  VolumeParameter<int> blurIteration{this, "blurIteration", 0, 0, 4};
};

}  // namespace Qel
