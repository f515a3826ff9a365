/*
 * Derives one state from a control's flags and shows it on a target graphic by tint, sprite or
 * scale. The pointer, focus and enabling callbacks change the flags and then pass through
 * ShowState, which compares the new state with shownState. Tint and sprite are applied anew on
 * such a call, while scaling and stateChanged need a real change.
 */
#include "engine/ui/controls/Selectable.h"

#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/events/EventSystem.h"

namespace Qel {

void Selectable::Colors::Fields(FieldVisitor& f) {
  f("normal", normal);
  f("pressed", pressed);
  f("selected", selected);
  f("disabled", disabled);
}

void Selectable::Sprites::Fields(FieldVisitor& f) {
  f("pressed", pressed);
  f("disabled", disabled);
}

void Selectable::Fields(FieldVisitor& f) {
  f("interactable", interactable);
  f("targetGraphic", targetGraphic);
  f("transition", transition);
  f("colors", colors);
  f("sprites", sprites);
  f("pressedScale", pressedScale);
}

void Selectable::SetInteractable(bool on) { Note(interactable, on); }

bool Selectable::IsInteractable() const { return interactable && CanvasGroup::AllowsInteraction(*object); }

// Disabled outranks Pressed, which outranks Selected. A finger that slides off keeps pressedBy, so
// the control looks pressed again when it returns.
Selectable::State Selectable::GetState() const {
  if (!IsInteractable()) return State::Disabled;
  if (pressedBy && isPointerInside) return State::Pressed;
  return isSelected ? State::Selected : State::Normal;
}

void Selectable::Note(bool& flag, bool on) {
  flag = on;
  ShowState();
}

void Selectable::ShowState() {
  const State state = GetState();
  const State before = std::exchange(shownState, state);
  if (const Ref<Graphic> target = TargetGraphic()) {
    // A group that is off for a moment, as while its screen is busy, must not turn all its controls grey.
    const int look = static_cast<int>(state == State::Disabled && interactable ? State::Normal : state);
    // Both arrays are indexed by State and must keep the order of that enum: Pressed is 1 and
    // picks colors.pressed.
    const Color tints[] = {colors.normal, colors.pressed, colors.selected, colors.disabled};
    const AssetRef<Sprite> swaps[] = {nullptr, sprites.pressed, nullptr, sprites.disabled};
    if (transition == Transition::Tint) target->SetTint(tints[look]);
    if (const auto image = target.As<SpriteImage>(); image && transition == Transition::Sprite) {
      image->SetOverrideSprite(swaps[look]);
    }
    // Runs on the way into or out of Pressed. Scaling again while pressed would store the shrunken
    // scale as restingScale.
    if (pressedScale != 1 && (state == State::Pressed) != (before == State::Pressed)) {
      if (state == State::Pressed) restingScale = target->object->LocalScale();
      const float scale = state == State::Pressed ? pressedScale : 1;
      target->object->SetLocalScale(restingScale * scale);
      target->hitScale = std::max(1 / scale, 1.0f);  // or it would shrink from under a finger on its edge
    }
  }
  // Raised last, so listeners find the graphic up to date, and also without a target graphic.
  if (state != before) stateChanged(state);
}

void Selectable::OnPointerDown(const PointerEvent& event) {
  if (pressedBy || !IsUsable()) return;
  pressedBy = event.pointerId;
  Note(isPointerInside, true);
}

void Selectable::OnPointerUp(const PointerEvent& event) {
  // Stored before the reset, for AcceptsClick in the click that follows. The up of another finger
  // stores false, so its click is refused.
  hasPressEnded = IsPressedBy(event);
  if (!hasPressEnded) return;
  pressedBy.reset();
  ShowState();
}

void Selectable::OnPointerExit(const PointerEvent& event) {
  if (IsPressedBy(event)) Note(isPointerInside, false);
}

void Selectable::OnPointerEnter(const PointerEvent& event) {
  if (IsPressedBy(event)) Note(isPointerInside, true);
}

// Forgets press and focus, so that the control doesn't come back pressed or selected when it is
// enabled again.
void Selectable::OnDisable() {
  pressedBy.reset();
  Note(isSelected, false);
  const Ref<EventSystem> events = EventSystem::IfCreated();
  if (events && events->Selected() == object) events->SetSelected(nullptr);
}

}  // namespace Qel
