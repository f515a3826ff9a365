/*
 * Keeps an outline as a ring of corners, in which the last side leads back to the first corner.
 * The queries walk the sides in order and leave the math of each one to the geometry helpers.
 */
#include "core/geometry/Polygon2D.h"

#include <stdexcept>

#include "core/geometry/Geometry.h"
#include "core/helpers/Vectors.h"

namespace Qel {

Polygon2D::Polygon2D(int pointNum) {
  // Checked before the resize, where a negative number would turn into a huge size.
  if (pointNum < 3) throw std::invalid_argument("ポリゴンの頂点の数は３以上でお願いします！");
  vertices.resize(pointNum);
}

void Polygon2D::RotateRadian(const Vec2& center, float radian) {
  const float sine = std::sin(radian);
  const float cosine = std::cos(radian);
  for (Vec2& vertex : vertices) vertex = Geometry2D::RotatePoint(vertex, center, sine, cosine);
}

bool Polygon2D::IsPointInside_VerticesAreClockwise(const Vec2& point) const {
  using namespace Geometry2D;
  for (size_t side = 0; side < vertices.size(); ++side) {
    const Orientation turn = CheckOrientation(vertices[side], EndOfSide(side), point);
    // In a clockwise convex outline the inside is to the right of every side, so a single left
    // turn proves the point to be outside.
    if (turn == Orientation::Counterclockwise) return false;
    if (turn == Orientation::Collinear)
      return IsPointOnLineSegment_CollinearCase(point, vertices[side], EndOfSide(side));
  }
  return true;
}

Vec2 Polygon2D::NearestPointOnSideSegment(const Vec2& point) const {
  Vec2 nearest;
  for (size_t side = 0; side < vertices.size(); ++side) {
    const Vec2 candidate = Geometry::NearestPointOnLineSegment(point, vertices[side], EndOfSide(side));
    // Side 0 is taken unconditionally, because `nearest` holds no candidate yet.
    if (side == 0 || SqrDistance(point, candidate) < SqrDistance(point, nearest)) nearest = candidate;
  }
  return nearest;
}

}  // namespace Qel
