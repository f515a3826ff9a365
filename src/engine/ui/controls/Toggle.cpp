/*
 * Flips a flag on an accepted click and shows it through two objects; switching one on switches
 * off the others of its group.
 */
#include "engine/ui/controls/Toggle.h"

namespace Qel {

const Registered<Toggle, ToggleGroup> registered;

void Toggle::Fields(FieldVisitor& f) {
  Selectable::Fields(f);
  f("isOn", isOn);
  f("whileOn", whileOn);
  f("whileOff", whileOff);
  f("onValueChanged", onValueChanged.calls);
}

void Toggle::OnPointerClick(const PointerEvent&) {
  const Ref<ToggleGroup> group = Group();
  if (AcceptsClick() && !(isOn && group && !group->allowSwitchOff)) SetIsOn(!isOn);
}

void Toggle::Set(bool on, bool notify) {
  // Changes the flag before the others go off, so their listeners already find this one on.
  if (std::exchange(isOn, on) == on) return;
  ShowValue();
  if (const Ref<ToggleGroup> group = Group(); group && on) {
    for (const Ref<Toggle>& other : group->object->GetAllInChildren<Toggle>(Inactive::Include)) {
      // Toggles of a nested group have a nearer group and are left alone.
      if (other && other != this && other->Group() == group) other->Set(/*on=*/false, notify);
    }
  }
  if (notify) onValueChanged(on);
}

void Toggle::ShowValue() const {
  if (whileOn) whileOn->SetActive(isOn);
  if (whileOff) whileOff->SetActive(!isOn);
}

}  // namespace Qel
