#pragma once

#include "engine/base/Math.h"

namespace Qel {

// For Vec2 and Vec3 alike. A line of no length is its first point.
namespace Geometry {

// `projection` becomes the distance from `linePoint1` towards `linePoint2`.
template <class Vec>
Vec NearestPointOnLine(const Vec& point, const Vec& linePoint1, const Vec& linePoint2, float& projection) {
  const Vec direction = Normalized(linePoint2 - linePoint1);
  projection = glm::dot(point - linePoint1, direction);
  return linePoint1 + direction * projection;
}

template <class Vec>
Vec NearestPointOnLineSegment(const Vec& point, const Vec& linePoint1, const Vec& linePoint2) {
  float projection = 0;
  const Vec onLine = NearestPointOnLine(point, linePoint1, linePoint2, projection);
  if (projection < 0) return linePoint1;
  return SquaredLength(linePoint2 - linePoint1) < projection * projection ? linePoint2 : onLine;
}

}  // namespace Geometry

// With y upwards.
namespace Geometry2D {

enum class Orientation { Collinear, Clockwise, Counterclockwise };

// Which way a walk through the three points turns.
Orientation CheckOrientation(const Vec2& point1, const Vec2& point2, const Vec2& point3);
// Counterclockwise, by the angle of this sine and cosine.
Vec2 RotatePoint(const Vec2& point, const Vec2& center, float sine, float cosine);
// For a point that is known to lie on the line.
bool IsPointOnLineSegment_CollinearCase(const Vec2& checkPoint, const Vec2& linePoint1, const Vec2& linePoint2);

}  // namespace Geometry2D
}  // namespace Qel
