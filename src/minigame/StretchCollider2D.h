#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// Fits the box collider on its object to the object's rectangle.
class StretchCollider2D final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  Vec2 sizeOffset;           // is added to the rectangle's size
  bool playOnlyOnce = true;  // not each frame
};

}  // namespace Qel
