#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

class Rigidbody;

// Keeps its object at another one, in the late step.
class FollowTransform : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  Ref<SceneObject> target;
  Ref<Rigidbody> targetRigidbody;  // if it is set, it is followed in place of `target`, and without the scale
  bool position = true;
  Vec3 positionOffset;
  bool isApplyTargetRotationToPositionOffset = true;
  bool rotation = true;
  // The part of the way that it goes in each frame, where the switch is on.
  bool isPositionInterpolation = false;
  float positionInterpolation = 1;
  bool isRotationInterpolation = false;
  float rotationInterpolation = 1;
  bool scale = false;
  Vec3 originalScale{1, 1, 1};  // its own, where the target's is 1
};

// The same after all other late steps, for what sits on a bone or on another follower.
class FollowTransformAfterIK : public FollowTransform {
 public:
  static constexpr int StepOrder = 10'000;
};

}  // namespace Qel
