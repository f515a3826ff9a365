#pragma once

#include <optional>

#include "audio/SoundDefine.h"
#include "engine/base/Math.h"

namespace Qel {

// How one request differs from the sound's record: `PlaySe(path, {.position = muzzle, .pitch = 1.2f})`.
struct SoundOptions {
  std::optional<Vec3> position;         // without one the sound plays in 2D
  std::optional<float> cutoffDistance;  // nothing plays if the listener is farther away
  std::optional<float> pitch;
  bool isLoop = false;  // voices never loop
  SoundDefine::Mixer mixer = SoundDefine::Mixer::Auto;
};

}  // namespace Qel
