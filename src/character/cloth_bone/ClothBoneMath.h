#pragma once

#include <optional>

#include "engine/base/Math.h"

// The corrections that the cloth solver is made of: pure functions of positions in the world. Each returns nothing
// when no correction is needed.
namespace Qel {

enum class CapsuleColliderAxis { X, Y, Z };

// The points within `radius` of the segment between the two ends.
struct ClothCapsule {
  Vec3 p0;
  Vec3 p1;
  float radius = 0;
};

namespace ConstraintSolver {

enum class StretchType { TwoSided, KeepTogether, KeepApart };

// Returns the corrections that put two particles `length` apart, weighted by their inverse masses.
std::optional<std::pair<Vec3, Vec3>> SolveStretchConstraint(const Vec3& p0, const Vec3& p1, float inverseMass0,
                                                            float inverseMass1, float length,
                                                            StretchType type = StretchType::TwoSided);
// These return the correction that pushes a particle out of a shape.
std::optional<Vec3> SolveCapsuleColliderConstraint(const Vec3& position, float radius, const ClothCapsule& capsule);
std::optional<Vec3> SolveSphereColliderConstraint(const Vec3& position, float radius, const Vec3& center,
                                                  float sphereRadius);
std::optional<Vec3> SolveGroundCollisionConstraint(const Vec3& position, float radius, float groundHeight);

}  // namespace ConstraintSolver

// Places a capsule in the world. Its `height` includes the caps.
ClothCapsule TransformCapsuleCollider(const Vec3& position, const Quat& rotation, const Vec3& scale, const Vec3& center,
                                      float radius, float height, CapsuleColliderAxis axis);

}  // namespace Qel
