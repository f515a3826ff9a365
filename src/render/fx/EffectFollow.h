#pragma once

#include "engine/rig/FollowTransform.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// How an effect without a parent follows another object. It never takes that object's rotation.
struct EffectFollow {
  // Sets every field of the follower, because a reused effect still has the follower of its last use.
  void ApplyTo(SceneObject& effect) const {
    FollowTransformAfterIK& follower = *effect.GetOrAdd<FollowTransformAfterIK>();
    follower.target = target;
    follower.position = true;
    follower.positionOffset = offset;
    follower.isApplyTargetRotationToPositionOffset = turnsOffset;
    follower.rotation = false;
    follower.scale = followsScale;
    follower.originalScale = effect.LocalScale();
  }

  Ref<SceneObject> target;
  Vec3 offset;
  bool turnsOffset = false;  // the offset turns with the target
  bool followsScale = false;
};

}  // namespace Qel
