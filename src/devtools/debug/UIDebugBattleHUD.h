#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

class RectTransform;

// Shows the circles round the reticle within which the auto-aim takes, holds and loses its targets, and the point at
// which it aims.
class UIDebugBattleHUD : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override;

 private:
  Ref<SceneObject> root;
  Ref<RectTransform> imageFirstAutoAimEnter;  // "first" is the target that is taken as aiming begins
  Ref<RectTransform> imageFirstAutoAimExit;
  Ref<RectTransform> imagePrimaryAutoAimExit;
  Ref<RectTransform> imageAutoAimEnter;
  Ref<RectTransform> imageAutoAimExit;
  Ref<RectTransform> imageAutoAimLooseness;  // the camera isn't pulled within it
  Ref<RectTransform> imageAutoAimPoint;
};

}  // namespace Qel
