#pragma once

#include <array>

#include "engine/base/Math.h"

namespace Qel {

struct Sphere {
  Vec3 center;
  float radius = 0;

  static Sphere Around(const Bounds& box) { return {box.center, glm::length(box.extents)}; }
  // Around `box` after it was moved by `matrix`.
  static Sphere Around(const Bounds& box, const Mat4& matrix);
};

// The space that a camera or a light sees: six planes that face inwards.
struct Frustum {
  static Frustum Of(const Mat4& viewProjection);

  // Both tests are conservative: near the edges they may return true for something just outside.
  bool Touches(const Sphere& sphere) const {
    return std::ranges::all_of(planes,
                               [&](const Plane& side) { return side.DistanceTo(sphere.center) >= -sphere.radius; });
  }
  bool Touches(const Bounds& box) const;

  std::array<Plane, 6> planes;
};

}  // namespace Qel
