#include "ui/framework/widgets/UIFollower.h"

#include "engine/fields/Fields.h"

namespace Qel {

const Registered<UIFollower> registered;

void UIFollower::Fields(FieldVisitor& f) {
  f("isAlignmentCenter", isAlignmentCenter);
  f("target", target);
}

void UIFollower::SetTarget(Ref<RectTransform> newTarget) {
  target = newTarget;
  FrameStep();
}

// Converts through screen space, because the canvases' cameras are at different positions.
void UIFollower::FrameStep() {
  if (!target) return;
  const Vec2 onScreen = target->LocalToScreen(isAlignmentCenter ? target->LocalRect().Center() : Vec2());
  if (const std::optional<Vec2> local = Rectangle().ScreenToLocal(onScreen)) {
    object->SetPosition(object->PointToWorld({*local, 0}));
  }
}

}  // namespace Qel
