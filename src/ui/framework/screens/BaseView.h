#pragma once

#include "engine/object/Asset.h"
#include "engine/scene/BoundEvent.h"
#include "engine/scene/Component.h"
#include "engine/timeline/Timeline.h"
#include "ui/framework/manager/HomeUI.h"
#include "ui/framework/manager/UI.h"

namespace Qel {

class BlurHelper;

// What a screen shows: the base of the component on its template's root that names its controls. It opens and closes
// its container with a timeline or an animator's state, and makes a screen on the Modal canvas the modal layer.
// The container may carry a PlayableDirectorHelper or -Controller, an Animator, a BlurHelper and a CanvasGroup.
class BaseView : public Component {
 public:
  enum class ViewState { NONE, OPEN, OPENED, CLOSE, CLOSED };  // OPEN and CLOSE while it moves

  // A subclass calls it first.
  void Fields(FieldVisitor& f) override;

  // Does nothing if the view is open or opening. If it is closing, that finishes first. After a failure it stays
  // hidden.
  Task<> Open();
  // Does nothing if the view is opening, closing or closed. It never fails.
  Task<> Close();
  // Completes when the view is neither opening nor closing.
  Task<> WaitUntilStill();
  ViewState State() const { return state; }
  bool IsVisible() const { return state == ViewState::OPEN || state == ViewState::OPENED; }

  // Shows or hides the container without an animation, and without changing the view's state.
  void SetActiveContainer(bool active) const;
  bool IsActiveContainer() const;
  void SetInteractable(bool flag) const;
  bool Interactable() const;
  void TurnOnBlurIfNeed(bool isNeed, float duration) const;
  void TurnOffBlurIfNeed(bool isNeed, float duration) const;

  BoundEvent<> OnViewOpen;
  BoundEvent<> OnViewOpened;
  BoundEvent<> OnViewClose;
  BoundEvent<> OnViewClosed;
  Event<> OnViewHidden;  // before OnViewClosed, and after an opening that has failed

  // UIManagerExtension sets these.
  UIOwner owner;
  HomeUI viewType{};
  UI::Canvas canvas = UI::Canvas::System;

 private:
  // The opening or the closing animation.
  struct Motion {
    AssetRef<Timeline> timeline;
    std::string animatorState;
    std::string sound;
  };

  void Claim() final;
  // Returns its length in seconds.
  float Play(const Motion& motion) const;
  bool IsLastToBlur() const;
  void Hide();

  Ref<SceneObject> container;  // empty: its child "Container"
  Motion opening{.animatorState = "Open"};
  Motion closing{.animatorState = "Close"};
  bool preventInteractionDuringAnimation = false;

  ViewState state = ViewState::NONE;
};

}  // namespace Qel
