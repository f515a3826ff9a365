#pragma once

#include "render/postfx/AnalogGlitch.h"

// The game's own screen effects. Each is drawn before the engine's post-processing, for cameras with post-processing
// enabled.
namespace Qel {

struct GrayscaleVolume : VolumeComponent {
  bool IsActive() const { return active && *blend > 0; }

  VolumeParameter<float> blend{this, "blend", 0, 0, 1};
};

// Bright things draw horizontal streaks of light, and the picture is graded.
struct StreakVolume : VolumeComponent {
  static constexpr float UsualStretch = 0.75f;
  static constexpr Color UsualTint{0.55f, 0.55f, 1, 1};
  static constexpr Vec4 Neutral{1, 1, 1, 0};

  // True if any parameter differs from its default.
  bool IsActive() const;

  VolumeParameter<float> threshold{this, "threshold", 1, 0, 5};
  VolumeParameter<float> stretch{this, "stretch", UsualStretch, 0, 1};
  VolumeParameter<float> intensity{this, "intensity", 0, 0, 1};
  VolumeParameter<Color> tint{this, "tint", UsualTint};
  VolumeParameter<float> exposure{this, "exposure", 0, -1, 1};
  VolumeParameter<float> saturation{this, "saturation", 0, -1, 1};
  VolumeParameter<Vec4> lift{this, "lift", Neutral};
  VolumeParameter<Vec4> gamma{this, "gamma", Neutral};
  VolumeParameter<Vec4> gain{this, "gain", Neutral};
};

}  // namespace Qel
