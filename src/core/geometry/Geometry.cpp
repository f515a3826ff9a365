/*
 * Turn, rotation and segment tests on 2D points, with exact comparisons and no tolerance.
 */
#include "core/geometry/Geometry.h"

namespace Qel::Geometry2D {

Orientation CheckOrientation(const Vec2& point1, const Vec2& point2, const Vec2& point3) {
  const Vec2 first = point2 - point1;
  const Vec2 second = point3 - point2;
  // This is the negated cross product. From (0, 0) up to (0, 1) and right to (1, 1) it is 1 * 1 -
  // 0 * 0 = 1: clockwise.
  const float turn = first.y * second.x - first.x * second.y;
  if (turn == 0) return Orientation::Collinear;
  return turn > 0 ? Orientation::Clockwise : Orientation::Counterclockwise;
}

Vec2 RotatePoint(const Vec2& point, const Vec2& center, float sine, float cosine) {
  const Vec2 arm = point - center;
  return center + Vec2(arm.x * cosine - arm.y * sine, arm.x * sine + arm.y * cosine);
}

bool IsPointOnLineSegment_CollinearCase(const Vec2& checkPoint, const Vec2& linePoint1, const Vec2& linePoint2) {
  // Clamping to the box around both ends leaves just the points within it unchanged.
  return checkPoint == glm::clamp(checkPoint, glm::min(linePoint1, linePoint2), glm::max(linePoint1, linePoint2));
}

}  // namespace Qel::Geometry2D
