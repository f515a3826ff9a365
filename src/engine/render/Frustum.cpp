/*
 * Turns boxes and matrices into spheres and inward-facing planes, so that culling needs only
 * signed distances.
 */
#include "engine/render/Frustum.h"

namespace Qel {

Sphere Sphere::Around(const Bounds& box, const Mat4& matrix) {
  const Vec3 squaredScale(SquaredLength(Vec3(matrix[0])), SquaredLength(Vec3(matrix[1])),
                          SquaredLength(Vec3(matrix[2])));
  // Each axis is scaled by itself: extents (1, 2, 2) under scale (2, 1, 1) give sqrt(4 + 4 + 4),
  // about 3.46.
  return {TransformPoint(matrix, box.center), std::sqrt(glm::dot(squaredScale, box.extents * box.extents))};
}

Frustum Frustum::Of(const Mat4& viewProjection) {
  const Mat4 rows = glm::transpose(viewProjection);
  Frustum frustum;
  for (int side = 0; side < std::ssize(frustum.planes); ++side) {
    // Clip space holds -w <= x <= w, so sides 0 and 1 are w + x and w - x; y and z follow.
    const Vec4 plane = side % 2 == 0 ? rows[3] + rows[side / 2] : rows[3] - rows[side / 2];
    const float length = glm::length(Vec3(plane));
    frustum.planes[side] = {Vec3(plane) / length, plane.w / length};
  }
  return frustum;
}

bool Frustum::Touches(const Bounds& box) const {
  return std::ranges::all_of(planes, [&box](const Plane& side) {
    return side.DistanceTo(box.center) >= -glm::dot(glm::abs(side.normal), box.extents);
  });
}

}  // namespace Qel
