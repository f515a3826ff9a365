/*
 * Connects a collider to the physics world through a fixture that exists only between OnEnable and
 * OnDisable. Changes and moves merely mark the fixture, and the queries go through Present, which
 * refreshes it before they read it. WorldSurface alone bypasses the fixture and computes from the
 * fields.
 */
#include "engine/physics/Collider.h"

#include "engine/fields/Fields.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/detail/PhysicsWorld.h"

namespace Qel {

Collider::Collider() = default;
Collider::~Collider() = default;

void Collider::Fields(FieldVisitor& f) {
  f("center", center);
  f("isTrigger", isTrigger);
  f("material", material);
}

void Collider::OnEnable() { fixture = std::make_unique<Detail::Fixture>(*this, *Detail::PhysicsWorld::I()); }

void Collider::OnDisable() { fixture.reset(); }

void Collider::OnMoved() {
  if (fixture) fixture->MarkMoved();
}

void Collider::Invalidate() {
  if (fixture) fixture->MarkChanged();
}

Ref<Rigidbody> Collider::AttachedBody() const { return object->GetInParents<Rigidbody>(Inactive::Include); }

const Detail::Fixture* Collider::Present() const {
  if (!fixture) return nullptr;
  fixture->Refresh();
  // A fixture without a solid counts as absent, so callers use the same fallback as for a disabled
  // collider: the object's position, or no hit.
  return fixture->solid ? fixture.get() : nullptr;
}

Bounds Collider::WorldBounds() const {
  const Detail::Fixture* present = Present();
  return present ? present->bounds : Bounds{object->Position()};
}

Vec3 Collider::ClosestPoint(const Vec3& point) const {
  const Detail::Fixture* present = Present();
  return present ? Detail::ClosestPoint(present->Placed(), point) : object->Position();
}

RaycastHit Collider::Raycast(const Ray& ray, float maxDistance) const {
  const Detail::Fixture* present = Present();
  return present ? present->Raycast({ray.origin, Normalized(ray.direction)}, maxDistance) : RaycastHit{};
}

Collider::Surface Collider::WorldSurface() const {
  const ColliderShape shape = ScaledShape(object->WorldScale());
  // The scale is already in the shape, so the pose only has to turn and move it. The centre still
  // goes through PointToWorld, which takes the object's own transform into account.
  const RigidPose pose{object->PointToWorld(center), object->Rotation()};
  if (!Detail::IsValid(shape) || !Detail::IsValid(pose)) return {};

  // Triangles are the only form without an inside; the other three are convex.
  Surface surface{Detail::Triangulate(shape), !std::holds_alternative<TriangleShape>(shape)};
  for (Vec3& point : surface.triangles.points) point = pose.ToWorld(point);
  return surface;
}

}  // namespace Qel
