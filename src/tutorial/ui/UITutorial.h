#pragma once

#include "engine/object/Event.h"
#include "engine/task/Task.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

class Button;
class Graphic;
class UIFollower;
class UITutorialWindow;

// The overlay that the tutorial lays over a screen: it blocks touches, singles out one element, fades, waits for a tap,
// and carries the message window and the skip button. The back key does nothing while it exists.
class UITutorial final : public UiComponent {
 public:
  struct Pointing {
    bool isExclusiveInput = false;  // only the target takes touches; without a target, nothing does
    bool isFocus = false;
    bool showsHand = false;
  };

  void Fields(FieldVisitor& f) override;

  // A target that is no part of the interface counts as none.
  void SetTarget(Ref<SceneObject> target, Pointing how);
  Ref<SceneObject> Target() const { return targetRect ? targetRect->object : nullptr; }
  // Blocks the target too.
  void BlockTouch(bool isBlock);
  // Whether a touch there reaches the screen below while the blocker is shown.
  bool IsHoleAt(Vec2 screenPoint) const;
  // Leaves the screen below to the player.
  void Release();

  // A fade-out leaves the screen covered.
  Task<> DoFade(bool fadeIn, Color color);
  Task<> WaitForTapScreen();
  void ShowSkipButton(bool shown) const;

  Ref<UITutorialWindow> window;
  Event<> onSkip;

 private:
  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

  Ref<SceneObject> touchBlockPanel;
  Ref<UIFollower> focusFrame;
  Ref<UIFollower> hand;
  Ref<Button> touchButton;
  Ref<Graphic> fadeImage;
  Ref<Button> skipButton;

  Ref<RectTransform> targetRect;
  bool isExclusiveInput = false;
  bool isBlockingTouch = false;
  bool isTappedScreen = false;
};

}  // namespace Qel
