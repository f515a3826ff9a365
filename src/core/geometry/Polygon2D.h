#pragma once

#include <vector>

#include "engine/base/Math.h"

namespace Qel {

// A flat outline, such as the area in which the minimap draws. Only its construction allocates.
class Polygon2D {
 public:
  // All corners start at zero. Throws std::invalid_argument for fewer than three.
  explicit Polygon2D(int pointNum);

  size_t VerticesCount() const { return vertices.size(); }
  // Throws std::out_of_range.
  Vec2& operator[](size_t index) { return vertices.at(index); }

  // Counterclockwise.
  void RotateDegree(const Vec2& center, float degree) { RotateRadian(center, Radians(degree)); }
  void RotateRadian(const Vec2& center, float radian);

  // For a convex outline. A point on a side is inside.
  bool IsPointInside_VerticesAreClockwise(const Vec2& point) const;
  // Of sides that are equally near, the first wins.
  Vec2 NearestPointOnSideSegment(const Vec2& point) const;

 private:
  const Vec2& EndOfSide(size_t side) const { return vertices[(side + 1) % vertices.size()]; }

  std::vector<Vec2> vertices;
};

struct Quadrilateral : Polygon2D {
  static constexpr int VerticesNum = 4;
  Quadrilateral() : Polygon2D(VerticesNum) {}
};

}  // namespace Qel
