#pragma once

#include <functional>

#include "engine/task/Task.h"
#include "engine/ui/layout/UiComponent.h"
#include "tutorial/ui/UITutorialWindow.h"

namespace Qel {

class Button;
class CanvasGroup;
class Graphic;
class UIFollower;
class UITutorialArrow;

// The overlay that the tutorial lays over a screen: it blocks touches, singles out one element, fades, waits for a tap,
// and carries the message window and the skip button. The back key does nothing while it is active.
class UITutorial final : public UiComponent {
 public:
  static constexpr float FadeDuration = 1;

  struct Pointing {
    bool isExclusiveInput = false;  // only the target takes touches; without a target, nothing does
    bool isFocus = false;
    bool showsHand = false;
  };

  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  // A target that is no part of the interface counts as none.
  void SetTarget(Ref<SceneObject> target, Pointing how);
  Ref<RectTransform> TargetRect() const { return targetRect; }
  // The hand shows a drag from its target to `toTarget`, or taps again if that is empty. The focus frame is on
  // `dragTarget` until the player drags, and then on `toTarget`.
  void SetTargetDragging(bool isDragging, Ref<RectTransform> dragTarget, Ref<RectTransform> toTarget);
  // The hand and the focus frame hide while the player presses.
  void SetTargetLongPress(bool isPress);
  // Blocks all touches, including those on the target.
  void BlockTouch(bool isBlock);
  // Whether a touch there reaches the screen below while the blocker is shown.
  bool IsHoleAt(Vec2 screenPoint) const;
  // Whether the player can do nothing now: all touches are blocked, or the target alone takes them and can't be
  // pressed.
  bool KeepsPlayerWaiting() const;
  // Leaves the screen below to the player.
  void Release();

  // The cover becomes opaque for FadeIn, and transparent for FadeOut.
  void SetFadeColor(LectureType type, Color color);
  // `type` is FadeIn or FadeOut. A fade-out leaves the screen covered. With 0 seconds it is done at once.
  Task<> DoFade(LectureType type, float seconds = FadeDuration);
  Task<> WaitForFading();
  Task<> WaitForTapScreen();

  Task<> ShowMessage(UITutorialWindow::Message message) { return window->Open(std::move(message)); }
  // Leaves the shade behind the window, which Close removes too.
  Task<> HideMessage() { return window->CloseWindow(); }
  Task<> Close() { return window->Close(); }
  // Hides the overlay for a moment. All that it does goes on.
  void SetVisible(bool visible) const;
  Task<> ShowWipeScreen(bool isShow) { return window->ShowBg(isShow); }
  void SetProgressTarget(Ref<ITutorialProgress> source) { window->SetProgressTarget(source); }
  void ResetProgressTarget() { window->SetProgressTarget(nullptr); }

  void EnableSkipButton(std::function<void()> onClick);
  void DisableSkipButton();

 private:
  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

  Ref<SceneObject> touchBlockPanel;
  Ref<UITutorialWindow> window;
  Ref<UIFollower> screenWipe;  // the focus frame
  Ref<UITutorialArrow> arrow;  // the hand
  Ref<Button> touchButton;
  Ref<Graphic> fadeImage;
  Ref<Button> skipButton;
  Ref<CanvasGroup> group;  // the whole overlay

  Ref<RectTransform> targetRect;
  bool isExclusiveInput = false;
  bool isBlockingTouch = false;
  bool isTappedScreen = false;
  bool isFading = false;
};

}  // namespace Qel
