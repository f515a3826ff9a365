#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// A ring on the ground under the player, and an arrow that points at a target: "Fx/battle_common/fx_target_circle_00".
class FxTargetCircle : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  float radius = 0;
  float radiusCenterOffset = 0;  // forward
  Ref<SceneObject> target;       // empty: no arrow

 private:
  Ref<SceneObject> targetRingRoot;
  Ref<SceneObject> targetRing;
  Ref<SceneObject> targetArrowRoot;
  Ref<SceneObject> targetArrowHeadRoot;
  Ref<SceneObject> targetArrowHead;
  float arrowRootPositionOffset = 0;  // these two are added to the distance of the target
  float arrowHeadRootPositionOffset = 0;
};

}  // namespace Qel
