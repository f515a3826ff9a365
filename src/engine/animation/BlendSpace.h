#pragma once

#include <array>
#include <vector>

#include "engine/base/Math.h"

namespace Qel {

// Points on a line or in a plane, and the weights with which they make any place between them. The weighted points add
// up to that place, so clips that stand at their velocities blend to the velocity that is asked for.
class BlendSpace {
 public:
  struct Share {
    size_t point = 0;
    float weight = 0;
  };
  static constexpr size_t MostPoints = 32;

  BlendSpace() = default;
  explicit BlendSpace(std::vector<Vec2> points);

  // The weights add up to 1. A place outside counts as the nearest inside.
  std::array<Share, 3> SharesAt(const Vec2& place) const;

 private:
  using Triangle = std::array<size_t, 3>;
  using Edge = std::array<size_t, 2>;

  Vec3 Barycentric(const Triangle& triangle, const Vec2& place) const;
  bool IsDelaunay(const Triangle& triangle) const;
  void JoinInLine();

  std::vector<Vec2> points;
  std::vector<Triangle> triangles;
  std::vector<Edge> edges;
};

}  // namespace Qel
