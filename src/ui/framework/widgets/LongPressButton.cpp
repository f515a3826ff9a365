/*
 * Tells long presses from short ones by the time for which the pointer stays down. The pointer
 * handlers record the state and the start time, and FrameStep compares that time with the
 * threshold and raises the long-press events.
 */
#include "ui/framework/widgets/LongPressButton.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"

namespace Qel {

const Registered<LongPressButton> registered;

void LongPressButton::Fields(FieldVisitor& f) {
  Selectable::Fields(f);
  f("durationThreshold", durationThreshold);
}

void LongPressButton::OnPointerDown(const PointerEvent& event) {
  if (!IsUsable()) return;
  isPointerDown = true;
  isLongPress = false;
  pressStartedTime = Time::Now();
  Selectable::OnPointerDown(event);
}

void LongPressButton::OnPointerUp(const PointerEvent& event) {
  Selectable::OnPointerUp(event);
  // isLongPress is still set here, so a handler can ask IsLongPress() to tell which kind of press
  // has ended.
  OnPressUp();
  isPointerDown = false;
}

void LongPressButton::OnPointerExit(const PointerEvent& event) {
  Selectable::OnPointerExit(event);
  isPointerDown = false;
}

void LongPressButton::OnDisable() {
  Selectable::OnDisable();
  // Clears both flags, so a press cut off by disabling ends without OnLongPressUp.
  isPointerDown = isLongPress = false;
}

void LongPressButton::FrameStep() {
  const auto held = static_cast<float>(Time::Now() - pressStartedTime);
  if (!isPointerDown) {
    // A release or an exit clears only isPointerDown; the long press ends here, in the next frame
    // step, and just once.
    if (std::exchange(isLongPress, false)) OnLongPressUp();
  } else if (isLongPress) {
    OnPress(held);
    OnLongPress();
  } else if (held >= durationThreshold) {
    isLongPress = true;
    OnLongPressBegin();
  }
}

void LongPressButton::CancelLongPress(bool callPressUp) {
  // If the pointer is already up, a pending OnLongPressUp is left to FrameStep.
  if (!std::exchange(isPointerDown, false)) return;
  if (std::exchange(isLongPress, false) && callPressUp) OnLongPressUp();
}

}  // namespace Qel
