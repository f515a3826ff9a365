/*
 * Gives its object the weighted mean rotation of its sources, in each frame after the look solver.
 * The result is built from the sources and the rest angles, not from the object's present
 * rotation, so it doesn't add up over frames although it bypasses PoseEdits.
 */
#include "engine/rig/RotationConstraint.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

constexpr int AfterLook = 3;

const Registered<RotationConstraint> registered;
const FramePass pass(
    FrameStage::InverseKinematics, "Rotation constraints",
    [] { ForEachEnabled<RotationConstraint>(&RotationConstraint::Solve); }, AfterLook);

}  // namespace

void RotationConstraint::Fields(FieldVisitor& f) {
  RotationConstraintSettings::Fields(f);
  f("sources", sources);
}

void RotationConstraintSettings::Fields(FieldVisitor& f) {
  f("constraintActive", constraintActive);
  f("locked", locked);
  f("weight", weight);
  f("rotationAtRest", rotationAtRest);
  f("rotationOffset", rotationOffset);
  f("rotationAxis", rotationAxis);
}

void RotationConstraint::Solve() {
  if (!constraintActive) return;
  Quat mean;
  float total = 0;
  for (const auto& [source, share] : sources) {
    if (!source || !(share > 0)) continue;
    total += share;
    // A running mean: shares of 1, 1 and 2 give factors of 1, 1/2 and 1/2. The first factor is
    // always 1 and replaces the identity.
    mean = Slerp(mean, source->Rotation(), share / total);
  }
  if (total == 0) return;
  const Quat parent = object->Parent() ? object->Parent()->Rotation() : Quat();
  // The mean is in the world, while the rest angles are local, so the parent's rotation is taken
  // out first.
  Vec3 angles = ToEuler(glm::conjugate(parent) * mean * FromEuler(rotationOffset));
  for (int axis = 0; axis < 3; ++axis) {
    // A mask of 2 keeps the angle about y and takes x and z from the rest angles.
    if (!(rotationAxis & (1 << axis))) angles[axis] = rotationAtRest[axis];
  }
  object->SetLocalRotation(Slerp(FromEuler(rotationAtRest), FromEuler(angles), weight));
}

}  // namespace Qel
