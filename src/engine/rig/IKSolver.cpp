/*
 * Holds the geometry that solvers share: a limit on how far a direction may stray, and a two-bone
 * solver. The latter works out both rotations from the present pose and then hands them to
 * PoseEdits, which can undo them.
 */
#include "engine/rig/IKSolver.h"

#include "engine/fields/Fields.h"
#include "engine/rig/PoseEdits.h"

namespace Qel {

void IKSolver::Fields(FieldVisitor& f) { f("weight", weight); }

void WeightedBone::Fields(FieldVisitor& f) {
  f("bone", bone);
  f("weight", weight);
}

Vec3 LimitedToCone(const Vec3& direction, const Vec3& centre, float degrees) {
  if (Angle(direction, centre) <= degrees) return direction;
  // The result has the length of `centre`, whereas a direction inside the cone comes back with its
  // own.
  return RotateTowards(Quat(), FromToRotation(centre, direction), degrees) * centre;
}

void SolveTwoBones(SceneObject& upper, SceneObject& lower, const SceneObject& end, const Vec3& goal,
                   const Vec3& bendHint) {
  constexpr float Straight = 1e-3f;
  const Vec3 root = upper.Position();
  const Vec3 upperBone = lower.Position() - root;
  const Vec3 lowerBone = end.Position() - lower.Position();
  const float upperLength = glm::length(upperBone);
  const float lowerLength = glm::length(lowerBone);
  // Keeps the triangle solvable: bones of 0.5 and 0.4 reach from 0.101 to 0.9. The margin also
  // keeps the divisor below from being 0 when the bones are equally long.
  const float reach = std::min(std::max(glm::distance(root, goal), std::abs(upperLength - lowerLength) + Straight),
                               upperLength + lowerLength);
  if (upperLength == 0 || lowerLength == 0) return;

  const Vec3 limb = Normalized(upperBone + lowerBone);
  const Vec3 bent = upperBone - limb * glm::dot(upperBone, limb);
  const Vec3 forward = Normalized(goal - root);
  const Vec3 outward = Normalized(ProjectOnPlane(glm::length(bent) > Straight ? bent : bendHint, forward));
  // By the law of cosines, bones of 0.5 and 0.4 with a reach of 0.7 put the joint 0.414 along and
  // 0.28 outward.
  const float along = (reach * reach + upperLength * upperLength - lowerLength * lowerLength) / (2 * reach);
  const Vec3 joint = forward * along + outward * std::sqrt(std::max(0.0f, upperLength * upperLength - along * along));

  PoseEdits& edits = *PoseEdits::I();
  const Quat upperTurn = FromToRotation(upperBone, joint);
  // Needs the lower bone's rotation from before the upper one turns, so it is computed ahead of
  // both edits.
  const Quat lowerRotation =
      FromToRotation(upperTurn * lowerBone, forward * reach - joint) * upperTurn * lower.Rotation();
  edits.Turn(upper, upperTurn);
  edits.SetRotation(lower, lowerRotation);
}

}  // namespace Qel
