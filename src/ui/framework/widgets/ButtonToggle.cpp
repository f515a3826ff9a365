/*
 * Turns the clicks on a button into a lasting on/off state. Click flips the state through Toggle,
 * lets the group switch the other members off, and raises the events last. Toggle itself updates
 * the pictures and tells the handlers, but raises no event, so code can set the state without
 * looking like the player.
 */
#include "ui/framework/widgets/ButtonToggle.h"

#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<ButtonToggle, ButtonToggleGroup> registered;

}  // namespace

void ButtonToggleGroup::Fields(FieldVisitor& f) { f("allowSwitchOff", allowSwitchOff); }

void ButtonToggleGroup::ToggleOn(const ButtonToggle& toggle) const {
  // A copy, since a listener may add or destroy members.
  for (const Ref<ButtonToggle>& member : std::vector(members)) {
    // A member that is already off is skipped, so it raises no OnToggleOff without a change.
    if (!member || member.Get() == &toggle || !member->IsOn()) continue;
    member->ToggleOff();
    member->OnToggleOff();
  }
}

void ButtonToggle::Fields(FieldVisitor& f) {
  f("button", button);
  f("isOn", isOn);
  f("group", group);
  f("checkImage", checkImage);
  f("anchor", anchor);
}

void ButtonToggle::OnCreate() {
  if (!button) button = object->Get<Button>();
  if (!button) return;
  // Kept before the button's own is replaced, because Toggle still chooses between colour and
  // sprite by it. With Tint left on, the button would colour the same graphic as Toggle.
  transitionType = button->transition;
  if (transitionType == Selectable::Transition::Tint) button->transition = Selectable::Transition::None;
  if (const auto image = button->TargetGraphic().As<SpriteImage>()) checkOff = image->GetSprite();
  checkOn = button->sprites.pressed;
  if (group) group->Add(this);
  button->onClick.Add(this, &ButtonToggle::Click);
}

void ButtonToggle::OnDestroy() {
  if (group) group->Remove(this);
}

void ButtonToggle::FrameStep() {
  // Polled, since the button can be disabled directly, without a call to this toggle.
  if (lastInteractable != IsInteractable()) SendSelectionMessage();
}

void ButtonToggle::Toggle(bool on) {
  isOn = on;
  const Ref<Graphic> target = button ? button->TargetGraphic() : nullptr;
  if (target && transitionType == Selectable::Transition::Tint) {
    target->SetTint(on ? button->colors.selected : button->colors.normal);
  }
  if (const auto image = target.As<SpriteImage>(); image && transitionType == Selectable::Transition::Sprite) {
    image->SetSprite(on ? checkOn : checkOff);
  }
  if (checkImage) checkImage->SetActive(on);
  SendSelectionMessage();
}

void ButtonToggle::SetInteractable(bool on) {
  button->SetInteractable(on);
  FrameStep();
}

void ButtonToggle::SendSelectionMessage() {
  lastInteractable = IsInteractable();
  for (const Ref<IEventHandler>& handler : object->GetAllInChildren<IEventHandler>(Inactive::Include)) {
    handler->OnChangeToggleState(isOn, lastInteractable);
  }
}

void ButtonToggle::Click() {
  OnClick();
  if (isOn && group && !group->allowSwitchOff) return;
  const bool on = !isOn;
  Toggle(on);
  // With A on, a click on B raises B's OnClick, A's OnToggleOff, B's OnToggleOn and then B's
  // OnToggle.
  if (on && group) group->ToggleOn(*this);
  on ? OnToggleOn() : OnToggleOff();
  OnToggle(on);
}

}  // namespace Qel
