#pragma once

#include "engine/base/Math.h"
#include "engine/base/Recycled.h"

namespace Qel {

// Its corners, anticlockwise.
using Polygon = RecycledVector<Vec2>;

// How far `point` lies to the left of the line from `from` to `to`, times that line's length.
inline float LeftOf(Vec2 from, Vec2 to, Vec2 point) {
  return (to.x - from.x) * (point.y - from.y) - (to.y - from.y) * (point.x - from.x);
}
// Of length 1, anticlockwise from the x axis.
inline Vec2 DirectionAt(float degrees) { return {std::cos(Radians(degrees)), std::sin(Radians(degrees))}; }

Polygon CornersOf(const Rect& rect);
Rect BoundsOf(const Polygon& polygon);
// It stays anticlockwise under a mirror.
Polygon Transformed(Polygon polygon, const Mat4& matrix);
// With each edge moved inwards by `distance`.
Polygon Shrunk(const Polygon& polygon, float distance);

// These two are for convex ones.
bool Encloses(const Polygon& polygon, Vec2 point);
Polygon Intersection(Polygon first, const Polygon& second);

}  // namespace Qel
