/*
 * Pushes a ball out of shapes placed by their scene objects: the sphere and the capsule reduce to
 * a distance from one point, and the panel tests in its object's own axes.
 */
#include "engine/rig/SpringCollider.h"

#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<SpringSphereCollider, SpringCapsuleCollider, SpringPanelCollider> registered;

// At a distance of 0.13, a point 0.05 away is moved out along the same line to 0.13.
Vec3 KeptAway(const Vec3& point, const Vec3& from, float distance) {
  return SquaredLength(point - from) < distance * distance ? from + Normalized(point - from) * distance : point;
}

}  // namespace

void SpringSphereCollider::Fields(FieldVisitor& f) { f("radius", radius); }

Vec3 SpringSphereCollider::PushOut(const Vec3& centre, float ballRadius) const {
  return KeptAway(centre, object->Position(), radius + ballRadius);
}

void SpringCapsuleCollider::Fields(FieldVisitor& f) {
  f("radius", radius);
  f("height", height);
}

Vec3 SpringCapsuleCollider::PushOut(const Vec3& centre, float ballRadius) const {
  const Ray axis{object->Position(), object->Up()};
  // Clamping to 0 and `height` rounds both ends: with 0.3, a centre 0.5 up is measured from 0.3.
  const float along = std::max(0.0f, std::min(glm::dot(centre - axis.origin, axis.direction), height));
  return KeptAway(centre, axis.At(along), radius + ballRadius);
}

void SpringPanelCollider::Fields(FieldVisitor& f) {
  f("width", width);
  f("height", height);
}

Vec3 SpringPanelCollider::PushOut(const Vec3& centre, float ballRadius) const {
  const Vec3 local = glm::conjugate(object->Rotation()) * (centre - object->Position());
  const bool isBeside = std::abs(local.x) > width / 2 + ballRadius || std::abs(local.y) > height / 2 + ballRadius;
  // A ball of radius 0.03 at z -0.1 moves 0.13 along Forward.
  return isBeside || local.z >= ballRadius ? centre : centre + object->Forward() * (ballRadius - local.z);
}

}  // namespace Qel
