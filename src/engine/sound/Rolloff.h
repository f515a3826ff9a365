#pragma once

#include "engine/base/Curve.h"

namespace Qel {

class FieldVisitor;

// How a sound gets quieter with its distance from the listener.
struct Rolloff {
  enum class Mode {
    Logarithmic,  // minDistance / distance, and no quieter beyond maxDistance
    Linear,       // from 1 at minDistance to 0 at maxDistance
    Custom,       // `curve` over distance / maxDistance
  };

  void Fields(FieldVisitor& f);
  float GainAt(float distance) const;

  Mode mode = Mode::Logarithmic;
  float minDistance = 1;
  float maxDistance = 500;
  Curve curve{{{0, 1}, {1, 0}}};
};

}  // namespace Qel
