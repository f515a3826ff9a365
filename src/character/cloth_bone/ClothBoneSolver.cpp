/*
 * Simulates chains of particles by moving positions directly and deriving velocities from the
 * result. Each step interpolates the animated poses, predicts nextPosition, bends the chains
 * towards rest, and then repeats collisions, stretch constraints and chain lengths before
 * ApplyNextPosition accepts the outcome. Bending and length correction share one walk from the
 * head of a chain to its end, which also sets the bones' rotations. Bones refer to children and
 * reads by index, so those arrays must keep their order while the solver is in use.
 */
#include "character/cloth_bone/ClothBoneSolver.h"

#include "engine/fields/Fields.h"

namespace Qel {

void ClothBoneGroupSettings::Fields(FieldVisitor& f) {
  f("externalAcceleration", externalAcceleration);
  f("damping", damping);
  f("iterationCount", iterationCount);
  f("maxPhase", maxPhase);
  f("groundCollision", groundCollision);
  f("groundHeight", groundHeight);
}

void ClothBoneSettings::Fields(FieldVisitor& f) {
  f("inverseMass", inverseMass);
  f("radius", radius);
  f("bendingStiffness", bendingStiffness);
  f("additionalAccelerationWeight", additionalAccelerationWeight);
}

void ClothBoneCapsule::Fields(FieldVisitor& f) {
  f("center", center);
  f("radius", radius);
  f("height", height);
  f("axis", axis);
}

ClothBoneSteps ClothBoneSteps::Of(float seconds, float timeScale) {
  // Written so that NaN also gives no steps. With a count of 0 the zero timeStep never reaches the
  // division in ApplyNextPosition.
  if (!(seconds > 0 && timeScale > 0)) return {};
  constexpr float Rounding = 1e-4f;  // so that 0.1 s counts as three whole steps
  // The limit shrinks with the time scale, so slow motion takes as many steps per frame as normal
  // speed. At scale 1, a frame of 1/60 s is one step of that length, 0.05 s is one step of 1/30 s,
  // and a full second is cut to three such steps.
  const float longest = TimeStepThreshold * timeScale;
  return {static_cast<int>(std::clamp<float>(seconds / longest + Rounding, 1, UpdateCountThreshold)),
          std::min(seconds, longest)};
}

template <class PlaceChild>
void ClothBoneSolver::WalkChains(PlaceChild placeChild) {
  for (Bone& bone : bones) {
    // Only heads of chains have a parentRead. The other bones are reached through their parents,
    // which must be placed and turned first.
    if (bone.parentRead != None) WalkChain(bone, reads[bone.parentRead].interpolated.rotation, placeChild);
  }
}

// Places the children, turns the bone towards them, and goes on down the chain.
template <class PlaceChild>
void ClothBoneSolver::WalkChain(Bone& bone, const Quat& parentRotation, PlaceChild placeChild) {
  if (bone.children.empty()) return;
  // The world rotation that the bone would have if it kept its rest pose under its parent's
  // simulated rotation.
  const Quat rest = parentRotation * bone.initialLocal.rotation;
  Quat mean;
  int count = 0;
  for (const int index : bone.children) {
    Bone& child = bones[index];
    placeChild(bone, rest, child);
    const Vec3 way = child.nextPosition - bone.nextPosition;
    // A child exactly on top of the bone gives no direction to turn to.
    if (SquaredLength(way) == 0) continue;
    // Both directions are in the bone's rest frame: the conjugate brings the world direction back
    // into it.
    const Quat turn = FromToRotation(child.initialLocal.position, glm::conjugate(rest) * way);
    // A running average: the second child counts for 1/2 and the third for 1/3, so all weigh about
    // the same.
    mean = ++count == 1 ? turn : Slerp(mean, turn, 1.0f / static_cast<float>(count));
  }
  if (count > 0) bone.rotation = glm::normalize(rest * mean);
  // A second loop, because the rotation handed down depends on where all the children ended up.
  for (const int index : bone.children) WalkChain(bones[index], bone.rotation, placeChild);
}

void ClothBoneSolver::Advance(const ClothBoneGroupSettings& group, ClothBoneSteps steps,
                              const Vec3& additionalAcceleration) {
  for (int step = 1; step <= steps.count; ++step) {
    // With three steps the factors are 1/3, 2/3 and 1, so the last step ends on the current pose.
    Interpolate(static_cast<float>(step) / static_cast<float>(steps.count));
    Integrate(group, additionalAcceleration, steps.timeStep);
    SolveBendingConstraint(steps.timeStep);
    // Every pass can disturb the one before it, which is why they are repeated. Chain lengths come
    // last and so take precedence over collisions and stretch constraints.
    for (int iteration = 0; iteration < group.iterationCount; ++iteration) {
      SolveCollisionConstraints(group);
      SolveStretchConstraints();
      FollowTheLeader();
    }
    ApplyNextPosition(group, steps.timeStep);
  }
}

void ClothBoneSolver::Integrate(const ClothBoneGroupSettings& group, const Vec3& additionalAcceleration,
                                float timeStep) {
  for (Bone& bone : bones) {
    const Vec3 acceleration = group.externalAcceleration + additionalAcceleration * bone.additionalAccelerationWeight;
    // The velocity gains this step's acceleration before it moves the bone. A pinned bone takes
    // its animated position instead.
    bone.nextPosition = bone.IsPinned() ? reads[bone.ownRead].interpolated.position
                                        : bone.nextPosition + (bone.velocity + acceleration * timeStep) * timeStep;
  }
}

// Pulls each child towards its rest offset, as a spring would during one step.
void ClothBoneSolver::SolveBendingConstraint(float timeStep) {
  const float timeStepSquaredHalf = timeStep * timeStep / 2;
  WalkChains([=](const Bone& bone, const Quat& rest, Bone& child) {
    const Vec3 target = bone.nextPosition + rest * child.initialLocal.position;
    // The factor is the part of the gap closed in one step. At 1/30 s a stiffness of 900 gives 900
    // / 1800, or half the gap, and above 1800 the child would overshoot.
    child.nextPosition += (target - child.nextPosition) * (bone.bendingStiffness * timeStepSquaredHalf);
  });
}

// Puts each child back at its rest distance from its parent, so that a chain never stretches.
void ClothBoneSolver::FollowTheLeader() {
  WalkChains([](const Bone& bone, const Quat&, Bone& child) {
    const Vec3 way = child.nextPosition - bone.nextPosition;
    if (SquaredLength(way) == 0) return;
    // One square root of the ratio keeps the direction and fixes the length. With a rest length of
    // 0.1 and a distance of 0.2 it is sqrt(0.01 / 0.04), so the offset is halved.
    child.nextPosition =
        bone.nextPosition + way * std::sqrt(SquaredLength(child.initialLocal.position) / SquaredLength(way));
  });
}

void ClothBoneSolver::ApplyNextPosition(const ClothBoneGroupSettings& group, float timeStep) {
  for (Bone& bone : bones) {
    // Taken from the distance really covered, so the corrections of the constraints change the
    // velocity too. It must be computed before position is overwritten.
    bone.velocity = (bone.nextPosition - bone.position) / timeStep * (1 - group.damping);
    bone.position = bone.nextPosition;
  }
}

void ClothBoneSolver::Interpolate(float factor) {
  for (auto& [last, current, interpolated] : reads) {
    interpolated =
        factor < 1 ? Pose{Lerp(last.position, current.position, factor), Slerp(last.rotation, current.rotation, factor)}
                   : current;
  }
  // Shapes are built from the poses interpolated above. The scale is fixed at 1, so a collider's
  // size is in world units whatever its node's scale.
  for (Collider& collider : colliders) {
    const auto& [position, rotation] = reads[collider.read].interpolated;
    collider.shape = TransformCapsuleCollider(position, rotation, Vec3(1), collider.center, collider.radius,
                                              collider.height, collider.axis);
  }
}

void ClothBoneSolver::SolveCollisionConstraints(const ClothBoneGroupSettings& group) {
  using namespace ConstraintSolver;
  for (Bone& bone : bones) {
    if (bone.IsPinned()) continue;
    Vec3& position = bone.nextPosition;
    for (const Collider& collider : colliders) {
      // Applied at once, so the next collider tests the moved position. The ground comes after
      // them and has the last word.
      position += SolveCapsuleColliderConstraint(position, bone.radius, collider.shape).value_or(Vec3());
    }
    if (group.groundCollision)
      position += SolveGroundCollisionConstraint(position, bone.radius, group.groundHeight).value_or(Vec3());
  }
}

void ClothBoneSolver::SolveStretchConstraints() {
  for (const StretchConstraint& constraint : stretchConstraints) {
    Bone& bone0 = bones[constraint.bone0];
    Bone& bone1 = bones[constraint.bone1];
    const auto moves = ConstraintSolver::SolveStretchConstraint(
        bone0.nextPosition, bone1.nextPosition, bone0.inverseMass, bone1.inverseMass, constraint.length);
    if (!moves) continue;
    // Stiffness is the part of the correction that is applied: 0.5 closes half the error in each
    // pass. Later constraints see the moved bones, which is why the order by phase matters.
    bone0.nextPosition += moves->first * constraint.stiffness;
    bone1.nextPosition += moves->second * constraint.stiffness;
  }
}

}  // namespace Qel
