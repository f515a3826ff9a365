#pragma once

#include "engine/scene/BoundEvent.h"
#include "engine/ui/controls/Selectable.h"

namespace Qel {

// Of the toggles below its object, one is on at most.
class ToggleGroup final : public Component {
 public:
  void Fields(FieldVisitor& f) override { f("allowSwitchOff", allowSwitchOff); }

  bool allowSwitchOff = false;  // a tap on the one that is on leaves none
};

// An on/off control that a tap switches.
class Toggle : public Selectable {
 public:
  void Fields(FieldVisitor& f) override;

  bool IsOn() const { return isOn; }
  // Raises the event if that is a change.
  void SetIsOn(bool on) { Set(on, true); }
  void SetIsOnWithoutNotify(bool on) { Set(on, false); }
  void OnPointerClick(const PointerEvent&) override;

  BoundEvent<bool> onValueChanged;

 private:
  void OnCreate() override { ShowValue(); }
  void Set(bool on, bool notify);
  void ShowValue() const;
  Ref<ToggleGroup> Group() const { return object->GetInParents<ToggleGroup>(Inactive::Include); }

  bool isOn = false;
  Ref<SceneObject> whileOn;  // these two are active by turns
  Ref<SceneObject> whileOff;
};

}  // namespace Qel
