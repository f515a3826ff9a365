#pragma once

#include "engine/volume/VolumeComponent.h"

namespace Qel {

class CameraFrame;

// Renderers don't tell how they move, so both blur by the camera's motion alone.
enum class MotionBlurMode { CameraOnly, CameraAndObjects };

// Smears each point along the way that it has come on the screen since the last frame.
struct MotionBlur : VolumeComponent {
  void Draw(CameraFrame& frame, const Mat4& lastViewProjection) const;

  VolumeParameter<MotionBlurMode> mode{this, "mode"};
  VolumeParameter<float> intensity{this, "intensity", 0, 0, 1};
  VolumeParameter<float> clamp{this, "clamp", 0.05f, 0, 0.2f};  // the longest smear, as a share of the picture
};

}  // namespace Qel
