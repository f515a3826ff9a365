/*
 * Makes its object follow the pose of a rigid body or of another object, once in each late step.
 * Both position and rotation of the target are read first; then the object's position, rotation
 * and scale are written, as far as their switches allow. Without a target the object is left where
 * it is.
 */
#include "engine/rig/FollowTransform.h"

#include "engine/fields/Fields.h"
#include "engine/physics/Rigidbody.h"

namespace Qel {

const Registered<FollowTransform, FollowTransformAfterIK> registered;

void FollowTransform::Fields(FieldVisitor& f) {
  f("target", target);
  f("targetRigidbody", targetRigidbody);
  f("position", position);
  f("positionOffset", positionOffset);
  f("isApplyTargetRotationToPositionOffset", isApplyTargetRotationToPositionOffset);
  f("rotation", rotation);
  f("isPositionInterpolation", isPositionInterpolation);
  f("positionInterpolation", positionInterpolation);
  f("isRotationInterpolation", isRotationInterpolation);
  f("rotationInterpolation", rotationInterpolation);
  f("scale", scale);
}

void FollowTransform::LateStep() {
  if (!target && !targetRigidbody) return;
  const Vec3 targetPosition = targetRigidbody ? targetRigidbody->Position() : target->Position();
  const Quat targetRotation = targetRigidbody ? targetRigidbody->Rotation() : target->Rotation();
  if (position) {
    const Quat turn = isApplyTargetRotationToPositionOffset ? targetRotation : Quat();
    const Vec3 goal = targetPosition + turn * positionOffset;
    // With an interpolation of 0.25, a gap of 8 shrinks to 6 and then to 4.5, provided that the
    // goal rests.
    object->SetPosition(isPositionInterpolation ? Lerp(object->Position(), goal, positionInterpolation) : goal);
  }
  if (rotation) {
    object->SetRotation(isRotationInterpolation ? Lerp(object->Rotation(), targetRotation, rotationInterpolation)
                                                : targetRotation);
  }
  // `target` may be empty here, as the early return is content with a rigid body; the test for the
  // body therefore also guards the dereference.
  if (scale && !targetRigidbody) object->SetLocalScale(originalScale * target->WorldScale());
}

}  // namespace Qel
