#pragma once

#include "engine/base/Curve.h"

namespace Qel {

// About how far a curve gets from 0: good enough for bounds.
inline float LargestKey(const Curve& curve) {
  float largest = 0;
  for (const Curve::Key& key : curve.keys) largest = std::max(largest, std::abs(key.value));
  return largest;
}

}  // namespace Qel
