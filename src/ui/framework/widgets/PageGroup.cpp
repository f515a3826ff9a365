/*
 * Keeps an index into the labels and shows that label between two buttons. A button asks for the
 * value before or after, and SetValueWithoutNotify brings it into range, sets the text and updates
 * the buttons. Without labels the value stays as it was.
 */
#include "ui/framework/widgets/PageGroup.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {
namespace {

const Registered<PageGroup> registered;

}  // namespace

void PageGroup::Fields(FieldVisitor& f) {
  f("isRotation", isRotation);
  f("buttonPagePrev", buttonPagePrev);
  f("buttonPageNext", buttonPageNext);
  f("textPageLabel", textPageLabel);
  f("labels", labels);
}

void PageGroup::OnCreate() {
  buttonPagePrev->onClick.Add(this, [this] { SetValue(value - 1); });
  buttonPageNext->onClick.Add(this, [this] { SetValue(value + 1); });
}

void PageGroup::SetValueWithoutNotify(int newValue) {
  if (labels.empty()) return;
  const int last = static_cast<int>(labels.size()) - 1;
  value = std::clamp(newValue, 0, last);
  // The clamp has changed the value only if it lay outside. With three labels, 3 clamps to 2 and
  // turns into 0, while -1 clamps to 0 and turns into 2.
  if (isRotation && value != newValue) value = last - value;
  textPageLabel->SetText(labels[value]);
  ShowButtons();
}

void PageGroup::SetInteractable(bool on) {
  isInteractable = on;
  ShowButtons();
}

void PageGroup::ShowButtons() const {
  buttonPagePrev->SetInteractable(isInteractable && (isRotation || value > 0));
  buttonPageNext->SetInteractable(isInteractable && (isRotation || value + 1 < std::ssize(labels)));
}

void PageGroup::SetValue(int newValue) {
  const int before = value;
  SetValueWithoutNotify(newValue);
  // Compares the value after clamping, so a step beyond the end without rotation raises nothing.
  if (value != before) onValueChanged(value);
}

}  // namespace Qel
