/*
 * Computes how far cloth particles must move to satisfy a length, a collider or the ground. The
 * solvers change nothing themselves: they return offsets for the caller to add, or nothing if the
 * constraint is already met. TransformCapsuleCollider makes the world capsule that the capsule
 * solver takes.
 */
#include "character/cloth_bone/ClothBoneMath.h"

namespace Qel {
namespace {

constexpr float TinyLength = 0.0001f;

}  // namespace

std::optional<std::pair<Vec3, Vec3>> ConstraintSolver::SolveStretchConstraint(const Vec3& p0, const Vec3& p1,
                                                                              float inverseMass0, float inverseMass1,
                                                                              float length, StretchType type) {
  inverseMass0 = std::max(inverseMass0, 0.0f);
  inverseMass1 = std::max(inverseMass1, 0.0f);
  const float distance = glm::distance(p0, p1);
  // KeepApart acts only when the points are too close, KeepTogether only when they are too far
  // apart, and another type in both cases.
  const bool acts =
      type == StretchType::KeepApart ? distance < length : type != StretchType::KeepTogether || distance > length;
  if (!acts || inverseMass0 + inverseMass1 == 0) return std::nullopt;
  // The correction is shared by inverse mass. At distance 3 and length 2, equal masses move 0.5
  // each towards the other; with an inverse mass of 0 one point stays and the other moves the
  // whole 1.
  const Vec3 excess = (p0 - p1) / std::max(distance, TinyLength) * (distance - length) / (inverseMass0 + inverseMass1);
  return std::pair(-excess * inverseMass0, excess * inverseMass1);
}

std::optional<Vec3> ConstraintSolver::SolveCapsuleColliderConstraint(const Vec3& position, float radius,
                                                                     const ClothCapsule& capsule) {
  const float length = glm::distance(capsule.p0, capsule.p1);
  // So short an axis has no usable direction, and dividing by its length would blow up.
  if (length < TinyLength) return SolveSphereColliderConstraint(position, radius, capsule.p0, capsule.radius);
  const Vec3 axis = (capsule.p1 - capsule.p0) / length;
  const float along = glm::dot(position - capsule.p0, axis);
  if (along > 0 && along < length) {
    const Vec3 outward = position - (capsule.p0 + axis * along);
    const float distance = glm::length(outward);
    const float depth = radius + capsule.radius - distance;
    // A point exactly on the axis has no outward direction and is left to the sphere at p1. One
    // outside the capsule falls through as well, and gets nothing there, since the end is no
    // nearer than the axis.
    if (distance > 0 && depth > 0) return outward / distance * depth;
  }
  return SolveSphereColliderConstraint(position, radius, along > 0 ? capsule.p1 : capsule.p0, capsule.radius);
}

std::optional<Vec3> ConstraintSolver::SolveSphereColliderConstraint(const Vec3& position, float radius,
                                                                    const Vec3& center, float sphereRadius) {
  const float distance = glm::distance(position, center);
  const float depth = radius + sphereRadius - distance;
  if (!(depth > 0)) return std::nullopt;
  // At the very centre there is no direction to push in, so up is taken.
  return (distance > 0 ? (position - center) / distance : Axis::Up) * depth;
}

std::optional<Vec3> ConstraintSolver::SolveGroundCollisionConstraint(const Vec3& position, float radius,
                                                                     float groundHeight) {
  // At height 0.1 with radius 0.3 over ground at 0, the push is 0.2 upwards.
  const float depth = groundHeight + radius - position.y;
  return depth > 0 ? std::optional(Axis::Up * depth) : std::nullopt;
}

ClothCapsule TransformCapsuleCollider(const Vec3& position, const Quat& rotation, const Vec3& scale, const Vec3& center,
                                      float radius, float height, CapsuleColliderAxis axis) {
  const int along = axis == CapsuleColliderAxis::X ? 0 : axis == CapsuleColliderAxis::Z ? 2 : 1;
  // The thickness follows the larger scale of the two axes across the capsule.
  const float worldRadius = radius * std::max(scale[(along + 1) % 3], scale[(along + 2) % 3]);
  Vec3 half;
  // The height includes both round ends: height 2 and radius 0.5 put the end points 0.5 from the
  // centre. The lower limit of 0 keeps them from changing places when the height is less than the
  // diameter.
  half[along] = std::max(scale[along] * height / 2 - worldRadius, 0.0f);
  return {position + rotation * (scale * center + half), position + rotation * (scale * center - half), worldRadius};
}

}  // namespace Qel
