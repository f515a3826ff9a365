#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace Qel {

class MeshRenderer;
class Renderer;

// Dissolves a large object without a collider, such as a bus, before it reaches the main camera and fills the view. The
// body's shader gets _Dissolve, from 0 to 1.
class NearCameraFade : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override;
  // The distances at which it begins to dissolve and is gone.
  void SetGaps(float start, float end) {
    startGap = start;
    endGap = end;
  }

 private:
  float GapToTheView() const;

  Ref<MeshRenderer> body;
  std::vector<Ref<Renderer>> parts;  // they are hidden while the body is more than half gone
  float startGap = 2;                // metres
  float endGap = 0.7f;

  float dissolve = 0;
};

}  // namespace Qel
