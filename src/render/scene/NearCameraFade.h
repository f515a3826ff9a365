#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

class MeshRenderer;

// Lets an object that the camera may run into, such as a bus or a pillar, fade before it reaches the main camera and
// fills the view. The camera's SeeThrough fades it, as it does with a tree.
class NearCameraFade : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override;
  // The distances at which it begins to fade and is gone.
  void SetGaps(float start, float end) {
    startGap = start;
    endGap = end;
  }

 private:
  float GapToTheView() const;

  Ref<MeshRenderer> body;
  float startGap = 2;  // metres
  float endGap = 0.7f;

  bool isGone = false;
};

}  // namespace Qel
