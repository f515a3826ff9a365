/*
 * Holds the serialized fields of each kind of collider and turns them into a ColliderShape for a
 * given scale. The scale is worked into the sizes and points here, because the pose that later
 * places a shape has none. Capsule and cone share LocalAxis, which lets one formula serve all
 * three directions.
 */
#include "engine/physics/Colliders.h"

#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<BoxCollider, SphereCollider, CapsuleCollider, ConeCollider, MeshCollider> registered;

}  // namespace

void BoxCollider::Fields(FieldVisitor& f) {
  Collider::Fields(f);
  f("size", size);
}

// The absolute value keeps a mirrored box valid: size 2 at scale -3 gives a half size of 3.
ColliderShape BoxCollider::ScaledShape(const Vec3& scale) const { return BoxShape{glm::abs(size * scale) / 2.0f}; }

void SphereCollider::Fields(FieldVisitor& f) {
  Collider::Fields(f);
  f("radius", radius);
}

ColliderShape SphereCollider::ScaledShape(const Vec3& scale) const {
  // A sphere is a capsule whose line has no length. It can't become an ellipsoid, so the largest
  // scale decides.
  return CapsuleShape{radius * std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)})};
}

void AxialCollider::Fields(FieldVisitor& f) {
  Collider::Fields(f);
  f("radius", radius);
  f("height", height);
  f("direction", direction);
}

Vec3 AxialCollider::LocalAxis(int which) const {
  Vec3 axis;
  // 0 gives the collider's own axis, 1 and 2 the two across it, wrapping around: direction 2 with
  // which 1 gives axis 0.
  axis[static_cast<int>((static_cast<unsigned>(direction) + which) % 3)] = 1;
  return axis;
}

ColliderShape CapsuleCollider::ScaledShape(const Vec3& scale) const {
  const auto scaleAlong = [&](int which) { return std::abs(glm::dot(scale, LocalAxis(which))); };
  const float scaledRadius = Radius() * std::max(scaleAlong(1), scaleAlong(2));
  // The caps keep their radius and only the line stretches. Radius 1 and height 4, scaled by 2
  // along the axis and 1 across, give radius 1 and a half line of 4 * 2 / 2 - 1 = 3. Too short a
  // capsule becomes a sphere.
  return CapsuleShape{scaledRadius, LocalAxis(0) * std::max(Height() * scaleAlong(0) / 2 - scaledRadius, 0.0f)};
}

ColliderShape ConeCollider::ScaledShape(const Vec3& scale) const {
  constexpr int Sides = 24;
  const Vec3 base = LocalAxis(0) * Height() / 2.0f;
  HullShape hull;
  hull.points.reserve(Sides + 1);
  // The tip lies at the negative end of the axis, and the ring of 24 points around the positive
  // end forms the base.
  hull.points.push_back(-base * scale);
  for (int side = 0; side < Sides; ++side) {
    const float angle = 2 * Pi * side / Sides;
    hull.points.push_back((base + (LocalAxis(1) * std::cos(angle) + LocalAxis(2) * std::sin(angle)) * Radius()) *
                          scale);
  }
  return hull;
}

void MeshCollider::Fields(FieldVisitor& f) {
  Collider::Fields(f);
  f("points", points);
  f("indices", indices);
}

void MeshCollider::SetMesh(const std::vector<Vec3>& newPoints, const std::vector<int>& newIndices) {
  Change(points, newPoints);
  Change(indices, newIndices);
}

ColliderShape MeshCollider::ScaledShape(const Vec3& scale) const {
  RecycledVector<Vec3> scaled(points.begin(), points.end());
  for (Vec3& point : scaled) point *= scale;
  // A hull is defined by its points alone, so the indices matter only for a mesh that isn't
  // convex.
  if (IsConvex()) return HullShape{std::move(scaled)};
  return TriangleShape{std::move(scaled), {indices.begin(), indices.end()}};
}

}  // namespace Qel
