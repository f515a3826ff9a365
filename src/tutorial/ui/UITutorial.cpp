#include "tutorial/ui/UITutorial.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/canvas/Graphic.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/PointerEvent.h"
#include "tutorial/ui/UITutorialWindow.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/widgets/UIFollower.h"

namespace Qel {

// On the overlay's blocker: lets touches through to the step's target.
class UITutorialHole final : public Component, public IRaycastFilter {
 public:
  bool IsHitAt(Vec2 screenPoint) const override { return !object->GetInParents<UITutorial>()->IsHoleAt(screenPoint); }
};

namespace {

const Registered<UITutorial, UITutorialHole> registered;

constexpr float FadeDuration = 1;

void Follow(UIFollower& follower, Ref<RectTransform> target) {
  follower.object->SetActive(bool(target));
  follower.SetTarget(target);
}

}  // namespace

void UITutorial::Fields(FieldVisitor& f) {
  f("window", window);
  f("touchBlockPanel", touchBlockPanel);
  f("focusFrame", focusFrame);
  f("hand", hand);
  f("touchButton", touchButton);
  f("fadeImage", fadeImage);
  f("skipButton", skipButton);
}

void UITutorial::OnCreate() {
  touchButton->onClick.Add(this, [this] { isTappedScreen = true; });
  skipButton->onClick.Add(this, [this] { onSkip(); });
}

void UITutorial::OnEnable() { UIManager::I()->isTutorialGuardBackKey = true; }

void UITutorial::OnDisable() {
  if (UIManager::I()) UIManager::I()->isTutorialGuardBackKey = false;
}

void UITutorial::SetTarget(Ref<SceneObject> target, Pointing how) {
  targetRect = target ? target->Get<RectTransform>() : nullptr;
  isExclusiveInput = how.isExclusiveInput;
  Follow(*focusFrame, how.isFocus ? targetRect : nullptr);
  Follow(*hand, how.showsHand ? targetRect : nullptr);
  BlockTouch(isBlockingTouch);
}

void UITutorial::BlockTouch(bool isBlock) {
  isBlockingTouch = isBlock;
  touchBlockPanel->SetActive(isBlockingTouch || isExclusiveInput);
}

bool UITutorial::IsHoleAt(Vec2 screenPoint) const {
  return !isBlockingTouch && targetRect && targetRect->ContainsScreenPoint(screenPoint);
}

void UITutorial::Release() {
  SetTarget(nullptr, {});
  BlockTouch(false);
  touchButton->object->SetActive(false);
  fadeImage->object->SetActive(false);
}

Task<> UITutorial::DoFade(bool fadeIn, Color color) {
  fadeImage->object->SetActive(true);
  for (float time = 0;; time += Time::Delta()) {
    const float share = Clamp01(time / FadeDuration);
    fadeImage->SetColor(color.WithAlpha(fadeIn ? 1 - share : share));
    if (share >= 1) break;
    co_await NextFrame();
  }
  fadeImage->object->SetActive(!fadeIn);
}

Task<> UITutorial::WaitForTapScreen() {
  isTappedScreen = false;
  touchButton->object->SetActive(true);
  while (!isTappedScreen) co_await NextFrame();
  touchButton->object->SetActive(false);
}

void UITutorial::ShowSkipButton(bool shown) const { skipButton->object->SetActive(shown); }

}  // namespace Qel
