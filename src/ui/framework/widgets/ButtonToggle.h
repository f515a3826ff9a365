#pragma once

#include <vector>

#include "engine/ui/controls/Button.h"

namespace Qel {

class ButtonToggle;

// Of its members, one is on at most. A toggle joins by naming it.
class ButtonToggleGroup final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Add(Ref<ButtonToggle> toggle) { members.push_back(toggle); }
  void Remove(Ref<ButtonToggle> toggle) { std::erase(members, toggle); }
  // Switches every other member off, and raises its OnToggleOff.
  void ToggleOn(const ButtonToggle& toggle) const;

  bool allowSwitchOff = false;  // a click on the one that is on leaves none

 private:
  std::vector<Ref<ButtonToggle>> members;
};

// Makes an on/off switch of a button, for tabs and rows of choices. Only the player's clicks raise its events.
// ButtonToggleParts.cpp has the components that show its state.
class ButtonToggle final : public Component {
 public:
  // For the components on and below the toggle's object, active or not.
  class IEventHandler {
   public:
    virtual void OnChangeToggleState(bool isOn, bool isInteractable) = 0;

   protected:
    ~IEventHandler() = default;
  };

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  bool IsOn() const { return isOn; }
  void ToggleOn() { Toggle(true); }
  void ToggleOff() { Toggle(false); }
  void Toggle(bool on);
  bool IsInteractable() const { return button && button->IsInteractableSelf(); }
  void SetInteractable(bool on);
  void SendSelectionMessage();

  Ref<ButtonToggleGroup> group;  // set by the template only
  Ref<SceneObject> anchor;       // the place of a ButtonToggleAnchor's marker

  Event<> OnClick;  // before anything changes
  Event<> OnToggleOn;
  Event<> OnToggleOff;
  Event<bool> OnToggle;  // after either of those

 private:
  void OnCreate() override;
  void OnEnable() override { Toggle(isOn); }
  void OnDestroy() override;
  void Click();

  Ref<Button> button;  // empty: that of its own object
  bool isOn = false;
  Ref<SceneObject> checkImage;  // shown while it is on

  Selectable::Transition transitionType = Selectable::Transition::None;
  AssetRef<Sprite> checkOn;
  AssetRef<Sprite> checkOff;
  bool lastInteractable = true;
};

}  // namespace Qel
