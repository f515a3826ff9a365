#pragma once

#include <optional>

#include "examples/walk/Walker.h"

namespace Qel {

// Leads the Walker of its object by finger or keys, in the directions of the camera's picture.
class Pilot : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  // Right and ahead; of length 1 for a walk, and 2 for a dash.
  Vec2 FingerStick();
  static Vec2 KeyStick();

  Ref<SceneObject> camera;
  std::optional<Vec2> touchStart;
};

}  // namespace Qel
