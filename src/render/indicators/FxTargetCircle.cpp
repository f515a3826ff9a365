/*
 * Places a ring around its object and, while there is a target, stretches an arrow towards it.
 * Everything is computed anew in each frame from the public fields, so a caller just changes
 * those.
 */
#include "render/indicators/FxTargetCircle.h"

#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<FxTargetCircle> registered;

Vec3 WithZ(const Vec3& vector, float z) { return {vector.x, vector.y, z}; }

}  // namespace

void FxTargetCircle::Fields(FieldVisitor& f) {
  f("targetRingRoot", targetRingRoot);
  f("targetRing", targetRing);
  f("targetArrowRoot", targetArrowRoot);
  f("targetArrowHeadRoot", targetArrowHeadRoot);
  f("targetArrowHead", targetArrowHead);
  f("arrowRootPositionOffset", arrowRootPositionOffset);
  f("arrowHeadRootPositionOffset", arrowHeadRootPositionOffset);
}

void FxTargetCircle::FrameStep() {
  targetRingRoot->SetLocalPosition(WithZ(targetRingRoot->LocalPosition(), radiusCenterOffset));
  // The scale is the diameter: a radius of 1.5 gives 3 along x and z.
  targetRingRoot->SetLocalScale({2 * radius, 1, 2 * radius});
  targetRing->SetRotation({});
  targetArrowRoot->SetActive(static_cast<bool>(target));
  targetArrowHeadRoot->SetActive(static_cast<bool>(target));
  if (!target) return;

  // Height is ignored: a target at (3, 5, 4) from the object is 5 away.
  const Vec3 way = ProjectOnPlane(target->Position() - object->Position(), Axis::Up);
  const float distance = glm::length(way);
  targetArrowRoot->LookAt(targetArrowRoot->Position() + way);
  targetArrowRoot->SetLocalScale(WithZ(targetArrowRoot->LocalScale(), distance + arrowRootPositionOffset));
  // The head takes over the rotation but not the stretched scale, so it moves outwards without
  // being distorted.
  targetArrowHeadRoot->SetRotation(targetArrowRoot->Rotation());
  targetArrowHead->SetLocalPosition(WithZ(targetArrowHead->LocalPosition(), distance + arrowHeadRootPositionOffset));
}

}  // namespace Qel
