/*
 * Turns a click that the base accepts into `onClick`, through the same `Click` that code can call
 * directly.
 */
#include "engine/ui/controls/Button.h"

namespace Qel {

const Registered<Button> registered;

void Button::Fields(FieldVisitor& f) {
  Selectable::Fields(f);
  f("onClick", onClick.calls);
}

void Button::OnPointerClick(const PointerEvent&) {
  if (AcceptsClick()) Click();
}

void Button::Click() {
  if (IsUsable()) onClick();
}

}  // namespace Qel
