/*
 * Decides for each touch on the overlay's blocker whether it falls through to the screen below.
 * The blocker is up during a full block or while one target has the input to itself; its filter
 * asks the overlay whether the touched point is a hole, and a full block has none. The frame and
 * the hand are given their targets here, and LateStep fits the frame's size to its target. Fades
 * and the wait for a tap are tasks that run frame by frame and share flags with the button and
 * with each other.
 */
#include "tutorial/ui/UITutorial.h"

#include "engine/base/Finally.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/Graphic.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Touchable.h"
#include "engine/ui/events/PointerEvent.h"
#include "tutorial/ui/UITutorialArrow.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/widgets/UIFollower.h"

namespace Qel {

// On the overlay's blocker: lets touches through to the step's target.
class UITutorialHole final : public Component, public IRaycastFilter {
 public:
  // A hit means that the blocker takes the touch, so a hole has to answer false.
  bool IsHitAt(Vec2 screenPoint) const override { return !object->GetInParents<UITutorial>()->IsHoleAt(screenPoint); }
};

namespace {

const Registered<UITutorial, UITutorialHole> registered;

void Follow(UIFollower& follower, Ref<RectTransform> target) {
  follower.object->SetActive(bool(target));
  follower.SetTarget(target);
}

}  // namespace

void UITutorial::Fields(FieldVisitor& f) {
  f("window", window);
  f("touchBlockPanel", touchBlockPanel);
  f("screenWipe", screenWipe);
  f("arrow", arrow);
  f("touchButton", touchButton);
  f("fadeImage", fadeImage);
  f("skipButton", skipButton);
  f("group", group);
}

void UITutorial::OnCreate() {
  touchButton->onClick.Add(this, [this] { isTappedScreen = true; });
}

void UITutorial::OnEnable() { UIManager::I()->isTutorialGuardBackKey = true; }

void UITutorial::OnDisable() {
  // The manager may be gone already when the game ends.
  if (UIManager::I()) UIManager::I()->isTutorialGuardBackKey = false;
}

void UITutorial::SetVisible(bool visible) const { group->SetAlpha(visible ? 1 : 0); }

// The frame fits its target, whose screen may move or have another scale.
void UITutorial::LateStep() {
  constexpr float Margin = 24;
  const Ref<RectTransform> framed = screenWipe->Target();
  if (!framed) return;
  const Rect target = framed->LocalRect();
  const auto lower = Rectangle().ScreenToLocal(framed->LocalToScreen(target.Min()));
  const auto upper = Rectangle().ScreenToLocal(framed->LocalToScreen(target.Max()));
  // The margin is the total for both sides: a target of 200 by 80 in the overlay's units gives 224
  // by 104. If a corner can't be converted, the frame keeps its last size.
  if (lower && upper) screenWipe->Rectangle().SetSizeDelta(*upper - *lower + Vec2(Margin));
}

void UITutorial::SetTarget(Ref<SceneObject> target, Pointing how) {
  targetRect = target ? target->Get<RectTransform>() : nullptr;
  isExclusiveInput = how.isExclusiveInput;
  Follow(*screenWipe, how.isFocus ? targetRect : nullptr);
  arrow->object->SetActive(how.showsHand && targetRect);
  arrow->SetTarget(how.showsHand ? targetRect : nullptr);
  // The panel also depends on the exclusive input set above, so it is worked out again with the
  // block unchanged.
  BlockTouch(isBlockingTouch);
}

void UITutorial::SetTargetDragging(bool isDragging, Ref<RectTransform> dragTarget, Ref<RectTransform> toTarget) {
  arrow->SetDragTo(toTarget);
  const Ref<RectTransform> wanted = isDragging ? toTarget : dragTarget;
  if (wanted == screenWipe->Target()) return;
  // Switched off first, so that Follow enables the frame anew on its new target. With an empty
  // target it stays off.
  screenWipe->object->SetActive(false);
  Follow(*screenWipe, wanted);
}

void UITutorial::SetTargetLongPress(bool isPress) {
  // On release, the hand and the frame come back only if they have a target.
  arrow->object->SetActive(!isPress && arrow->Target());
  screenWipe->object->SetActive(!isPress && screenWipe->Target());
}

void UITutorial::BlockTouch(bool isBlock) {
  isBlockingTouch = isBlock;
  touchBlockPanel->SetActive(isBlockingTouch || isExclusiveInput);
}

bool UITutorial::IsHoleAt(Vec2 screenPoint) const {
  const auto isOn = [&](const Ref<RectTransform>& place) { return place && place->ContainsScreenPoint(screenPoint); };
  // The framed element can differ from the target, as a drag's destination does, and must take
  // touches too.
  return !isBlockingTouch && (isOn(targetRect) || isOn(screenWipe->Target()));
}

bool UITutorial::KeepsPlayerWaiting() const {
  // While the tap button shows, the player can go on by tapping, even under a full block.
  if (!touchBlockPanel->IsActive() || touchButton->object->IsActive()) return false;
  return isBlockingTouch || !targetRect ||
         !IsTouchable(*targetRect->object, targetRect->LocalToScreen(targetRect->LocalRect().Center()));
}

void UITutorial::Release() {
  // The empty Pointing also drops the exclusive input, which would otherwise keep the panel up
  // after the block ends.
  SetTarget(nullptr, {});
  BlockTouch(false);
  // A cancelled WaitForTapScreen leaves its button on, and a fade-out its cover, so both are
  // turned off here.
  touchButton->object->SetActive(false);
  fadeImage->object->SetActive(false);
}

void UITutorial::SetFadeColor(LectureType type, Color color) {
  if (type == LectureType::FadeIn) color.a = 1;
  if (type == LectureType::FadeOut) color.a = 0;
  fadeImage->SetColor(color);
}

Task<> UITutorial::DoFade(LectureType type, float seconds) {
  const bool fadeIn = type == LectureType::FadeIn;
  fadeImage->object->SetActive(true);
  isFading = true;
  // This also runs if the fade is cancelled; otherwise WaitForFading would never end.
  const Finally end([this] { isFading = false; });
  for (float time = 0;; time += Time::Delta()) {
    // A quarter of the way through, the alpha is 0.75 for FadeIn and 0.25 for FadeOut. With 0
    // seconds the share is 1 in the first round, so the loop ends before it waits for a frame.
    const float share = time < seconds ? time / seconds : 1;
    fadeImage->SetColor(fadeImage->GetColor().WithAlpha(fadeIn ? 1 - share : share));
    if (share >= 1) break;
    co_await NextFrame();
  }
  fadeImage->object->SetActive(!fadeIn);
}

Task<> UITutorial::WaitForFading() {
  while (isFading) co_await NextFrame();
}

Task<> UITutorial::WaitForTapScreen() {
  // A tap from before this wait doesn't count.
  isTappedScreen = false;
  touchButton->object->SetActive(true);
  while (!isTappedScreen) co_await NextFrame();
  touchButton->object->SetActive(false);
}

void UITutorial::EnableSkipButton(std::function<void()> onClick) {
  // Takes away an earlier handler, so that one click doesn't run two.
  DisableSkipButton();
  skipButton->onClick.Add(this, std::move(onClick));
  skipButton->object->SetActive(true);
}

void UITutorial::DisableSkipButton() {
  skipButton->onClick.Remove(this);
  skipButton->object->SetActive(false);
}

}  // namespace Qel
