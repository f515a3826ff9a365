/*
 * Moves a pointing hand frame by frame: with both a target and a destination it repeats a drag,
 * otherwise it taps. The drag goes from Start through Moving to Arrived and back to Start, and
 * tapping resets it, so that a new drag sets out from the target. The hand's place is kept as a
 * screen point, and MoveTo turns it into a position of the object.
 */
#include "tutorial/ui/UITutorialArrow.h"

#include "engine/app/Screen.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/tween/Tweener.h"

namespace Qel {
namespace {

const Registered<UITutorialArrow> registeredArrow;

constexpr float DragScreenHeightsPerSecond = 0.8f;

}  // namespace

void UITutorialArrow::Fields(FieldVisitor& f) {
  f("imageHand", imageHand);
  f("tapAnimation", tapAnimation);
  f("dragEndStopTime", dragEndStopTime);
  f("restartMoveTime", restartMoveTime);
  f("isAlignmentCenter", isAlignmentCenter);
}

void UITutorialArrow::SetTarget(Ref<RectTransform> newTarget) {
  target = newTarget;
  dragTo = nullptr;
  ShowTap();
}

void UITutorialArrow::FrameStep() {
  if (target && dragTo) {
    ShowDrag();
  } else {
    ShowTap();
  }
}

void UITutorialArrow::ShowTap() {
  dragAnimationState = DragState::Start;
  imageHand->SetActive(true);
  // Played only if it isn't running, since a restart in each frame would hold it at its beginning.
  if (!tapAnimation->IsEnabled()) tapAnimation->PlayFromBeginning();
  if (target) MoveTo(ScreenPointOf(*target), target->ScreenBounds().Size().y / 2);
}

void UITutorialArrow::ShowDrag() {
  switch (dragAnimationState) {
    case DragState::Start:
      tapAnimation->Stop();
      tapAnimation->Sample(0);  // the finger is down
      imageHand->SetActive(true);
      MoveTo(ScreenPointOf(*target));
      dragAnimationState = DragState::Moving;
      dragAnimationTimer = 0;
      break;
    case DragState::Moving: {
      // Measured anew in each frame, so the hand also reaches a destination that moves.
      const Vec2 way = ScreenPointOf(*dragTo) - onScreen;
      const float step = Time::Delta() * DragScreenHeightsPerSecond * float(Screen::I()->Size().y);
      // A way of length zero counts as arrived, which keeps normalize from getting a zero vector.
      const bool arrives = step >= glm::length(way);
      MoveTo(onScreen + (arrives ? way : glm::normalize(way) * step));
      if (arrives) dragAnimationState = DragState::Arrived;
      break;
    }
    case DragState::Arrived:
      dragAnimationTimer += Time::Delta();
      imageHand->SetActive(dragAnimationTimer < dragEndStopTime);
      // With the default times the hand rests for 0.3 seconds, is hidden for 0.6, and sets out
      // again after 0.9.
      if (dragAnimationTimer >= dragEndStopTime + restartMoveTime) dragAnimationState = DragState::Start;
      break;
  }
}

Vec2 UITutorialArrow::ScreenPointOf(const RectTransform& rectangle) const {
  return rectangle.LocalToScreen(isAlignmentCenter ? rectangle.LocalRect().Center() : Vec2());
}

void UITutorialArrow::MoveTo(Vec2 screenPoint, float toEdge) {
  constexpr float Foot = 0.23f;  // of the screen's height; the lowest window may lie there
  onScreen = screenPoint;
  // At the screen's foot it points from above.
  const bool hasRoom = onScreen.y > Foot * float(Screen::I()->Size().y);
  object->SetLocalScale({1, hasRoom ? 1 : -1, 1});
  // For a centred tap on a target 80 high, toEdge is 40: the fingertip goes to the lower edge, or
  // to the upper one if the hand is flipped.
  const Vec2 fingertip = onScreen - Vec2(0, hasRoom ? toEdge : -toEdge);
  // Both conversions use the object's present scale, so the flip must not change between them.
  if (const std::optional<Vec2> local = Rectangle().ScreenToLocal(fingertip)) {
    object->SetPosition(object->PointToWorld({*local, 0}));
  }
}

}  // namespace Qel
