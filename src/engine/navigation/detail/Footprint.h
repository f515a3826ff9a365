#pragma once

#include <optional>

#include "engine/base/Math.h"

namespace Qel {
class NavigationObstacle;
}

namespace Qel::Detail {

// The volume that an obstacle blocks: an upright box with rounded edges. Its values are rounded, so that it doesn't
// change when the obstacle jitters.
struct Footprint {
  // Nothing for one at infinity.
  static std::optional<Footprint> Of(const NavigationObstacle& obstacle);

  // Whether a walker who stood there would touch it.
  bool Blocks(const Vec3& feet, float walkerRadius, float walkerHeight) const;
  bool MayBlock(const Bounds& ground, float walkerRadius) const;
  bool operator==(const Footprint&) const = default;

  Vec3 center;
  Vec3 halfSize;
  float rounding = 0;  // around `halfSize`, sideways
  Quat unturn;         // from the world's axes to its own
};

}  // namespace Qel::Detail
