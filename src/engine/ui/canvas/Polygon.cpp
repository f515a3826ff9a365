/*
 * Makes, changes and compares polygons given by their corners. The anticlockwise order carries it
 * all: the inside is to the left of each edge, where LeftOf is positive.
 */
#include "engine/ui/canvas/Polygon.h"

namespace Qel {
namespace {

Vec2 After(const Polygon& polygon, size_t index) { return polygon[(index + 1) % polygon.size()]; }

Vec2 InwardNormal(Vec2 from, Vec2 to) { return Normalized(Vec2(from.y - to.y, to.x - from.x)); }

}  // namespace

Polygon CornersOf(const Rect& rect) { return {rect.Min(), {rect.Max().x, rect.y}, rect.Max(), {rect.x, rect.Max().y}}; }

Rect BoundsOf(const Polygon& polygon) {
  Vec2 min = polygon.empty() ? Vec2() : polygon.front();
  Vec2 max = min;
  for (const Vec2& corner : polygon) {
    min = glm::min(min, corner);
    max = glm::max(max, corner);
  }
  return Rect::MinMax(min, max);
}

Polygon Transformed(Polygon polygon, const Mat4& matrix) {
  for (Vec2& corner : polygon) corner = TransformPoint(matrix, {corner, 0});
  // A negative cross product of the matrix's x and y axes means a mirror, which turns the corners
  // clockwise.
  if (LeftOf({}, matrix[0], matrix[1]) < 0) std::ranges::reverse(polygon);
  return polygon;
}

Polygon Shrunk(const Polygon& polygon, float distance) {
  constexpr float SharpestMitre = 0.1f;  // limits a sharp tip to about four times the distance
  Polygon shrunk;
  for (size_t i = 0; i < polygon.size(); ++i) {
    const Vec2 before = InwardNormal(After(polygon, i + polygon.size() - 2), polygon[i]);
    const Vec2 after = InwardNormal(polygon[i], After(polygon, i));
    // At a square's corner (0, 0), the normals are (1, 0) and (0, 1) and their dot product is 0,
    // so a distance of 2 moves the corner to (2, 2).
    shrunk.push_back(polygon[i] + (before + after) * distance / std::max(1 + glm::dot(before, after), SharpestMitre));
  }
  return shrunk;
}

bool Encloses(const Polygon& polygon, Vec2 point) {
  for (size_t i = 0; i < polygon.size(); ++i) {
    // A point on an edge gives 0 and counts as inside.
    if (LeftOf(polygon[i], After(polygon, i), point) < 0) return false;
  }
  return !polygon.empty();
}

Polygon Intersection(Polygon first, const Polygon& second) {
  for (size_t edge = 0; edge < second.size(); ++edge) {
    Polygon kept;
    for (size_t i = 0; i < first.size(); ++i) {
      const float here = LeftOf(second[edge], After(second, edge), first[i]);
      const float next = LeftOf(second[edge], After(second, edge), After(first, i));
      if (here >= 0) kept.push_back(first[i]);
      // Adds the crossing point: depths of 3 and -1 put it at 3/4 of the way. A corner exactly on
      // the line gives a product of 0 and isn't added twice.
      if (here * next < 0) kept.push_back(glm::mix(first[i], After(first, i), here / (here - next)));
    }
    first = std::move(kept);
  }
  // Without edges to cut by, `first` would come back whole.
  return second.empty() ? second : first;
}

}  // namespace Qel
