#pragma once

#include "engine/ui/layout/UiComponent.h"

namespace Qel {

class Tweener;

// The overlay's pointing hand. It taps on its target, or shows again and again how to drag that somewhere.
class UITutorialArrow final : public UiComponent {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  Ref<RectTransform> Target() const { return target; }
  // Moves there at once, and taps.
  void SetTarget(Ref<RectTransform> newTarget);
  // Without a destination it taps.
  void SetDragTo(Ref<RectTransform> destination) { dragTo = destination; }

 private:
  enum class DragState { Start, Moving, Arrived };

  void ShowTap();
  void ShowDrag();
  Vec2 ScreenPointOf(const RectTransform& rectangle) const;
  // A tap points at the target's edge, so that its caption stays in sight.
  void MoveTo(Vec2 screenPoint, float toEdge = 0);

  Ref<SceneObject> imageHand;
  Ref<Tweener> tapAnimation;
  float dragEndStopTime = 0.3f;   // it rests on the destination
  float restartMoveTime = 0.6f;   // and is then invisible
  bool isAlignmentCenter = true;  // otherwise on a rectangle's pivot

  Ref<RectTransform> target;
  Ref<RectTransform> dragTo;
  Vec2 onScreen{};
  DragState dragAnimationState = DragState::Start;
  float dragAnimationTimer = 0;
};

}  // namespace Qel
