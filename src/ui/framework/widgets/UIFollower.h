#pragma once

#include "engine/ui/layout/UiComponent.h"

namespace Qel {

// Keeps its object on top of another rectangle, also one of another canvas.
class UIFollower final : public UiComponent {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  Ref<RectTransform> Target() const { return target; }
  // Moves at once.
  void SetTarget(Ref<RectTransform> newTarget);

 private:
  bool isAlignmentCenter = true;  // otherwise on the target's pivot
  Ref<RectTransform> target;
};

}  // namespace Qel
