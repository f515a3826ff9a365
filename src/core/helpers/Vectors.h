#pragma once

#include "engine/base/Math.h"

namespace Qel {

inline float SqrDistance(const Vec2& a, const Vec2& b) { return SquaredLength(b - a); }
inline float SqrDistance(const Vec3& a, const Vec3& b) { return SquaredLength(b - a); }
// Both are false at exactly that distance.
inline bool IsDistanceLess(const Vec3& a, const Vec3& b, float distance) {
  return SqrDistance(a, b) < distance * distance;
}
inline bool IsDistanceGreater(const Vec3& a, const Vec3& b, float distance) {
  return SqrDistance(a, b) > distance * distance;
}

// Returns the yaw of a direction, in (-180, 180], or 0 for a vertical one.
inline float YawOf(const Vec3& direction) { return Degrees(std::atan2(direction.x, direction.z)); }

inline Vec2 ToVector2XZ(const Vec3& v) { return {v.x, v.z}; }
inline Vec3 ToVector3ZY(const Vec2& v) { return {0, v.y, v.x}; }

// With the division by w, which TransformPoint leaves out: for projections.
inline Vec3 MultiplyPoint(const Mat4& matrix, const Vec3& point) {
  const Vec4 projected = matrix * Vec4(point, 1);
  return Vec3(projected) / projected.w;
}

}  // namespace Qel
