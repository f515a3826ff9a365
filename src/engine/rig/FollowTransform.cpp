#include "engine/rig/FollowTransform.h"

#include "engine/fields/Fields.h"

namespace Qel {

const Registered<FollowTransform, FollowTransformAfterIK> registered;

void FollowTransform::Fields(FieldVisitor& f) {
  f("target", target);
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
  if (!target) return;
  if (position) {
    const Quat turn = isApplyTargetRotationToPositionOffset ? target->Rotation() : Quat();
    const Vec3 goal = target->Position() + turn * positionOffset;
    object->SetPosition(isPositionInterpolation ? Lerp(object->Position(), goal, positionInterpolation) : goal);
  }
  if (rotation) {
    const Quat goal = target->Rotation();
    object->SetRotation(isRotationInterpolation ? Lerp(object->Rotation(), goal, rotationInterpolation) : goal);
  }
  if (scale) object->SetLocalScale(originalScale * target->WorldScale());
}

}  // namespace Qel
