/*
 * Extends Collider::ClosestPoint to points inside a collider. A point outside keeps the ordinary
 * result. For one inside, the code picks a start on the centre or capsule axis, goes outwards
 * through the point until beyond the shape, and asks for the closest point from there.
 */
#include "engine/physics/ColliderExtensions.h"

#include <fmt/format.h>

#include "engine/base/TypeName.h"
#include "engine/physics/Colliders.h"

namespace Qel {
namespace {

Vec3 NearestPointOnAxis(const CapsuleCollider& capsule, const Vec3& point) {
  // Half the straight part: height 4 and radius 1 give 1, so the axis runs from -1 to 1 around the
  // centre. A capsule no taller than its diameter gives 0, and the check below then avoids
  // dividing by zero.
  Vec3 along;
  along[static_cast<int>(capsule.Direction())] = std::max(0.0f, capsule.Height() / 2 - capsule.Radius());
  const Vec3 center = capsule.object->PointToWorld(capsule.Center());
  const Vec3 half = capsule.object->PointToWorld(capsule.Center() + along) - center;
  if (half == Vec3()) return center;
  return center + half * std::clamp(glm::dot(point - center, half) / glm::dot(half, half), -1.0f, 1.0f);
}

}  // namespace

Vec3 ClosestPointOnSurface(const Collider& collider, const Vec3& point) {
  const auto* capsule = dynamic_cast<const CapsuleCollider*>(&collider);
  if (!capsule && !dynamic_cast<const BoxCollider*>(&collider) && !dynamic_cast<const SphereCollider*>(&collider)) {
    throw std::invalid_argument(fmt::format("Not support collider type: {}", TypeName(typeid(collider))));
  }
  constexpr float OutsideSquared = 0.001f;
  const Vec3 closest = collider.ClosestPoint(point);
  if (glm::dot(closest - point, closest - point) >= OutsideSquared) return closest;

  const Vec3 start = capsule ? NearestPointOnAxis(*capsule, point) : collider.object->PointToWorld(collider.Center());
  const Vec3 outwards = Normalized(point - start);
  // The diagonal of the bounds is at least as long as any distance within the collider, so this
  // step can't end inside it.
  const float reach = glm::length(collider.WorldBounds().Size());
  return collider.ClosestPoint(start + (outwards == Vec3() ? collider.object->Forward() : outwards) * reach);
}

}  // namespace Qel
