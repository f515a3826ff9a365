/*
 * Keeps one index in step with a list of toggles, two arrows and a counter. Choices from the list
 * and from the arrows meet in Choose, which stores the index, closes the list and then raises
 * OnSelectChanged. SetSelectedIndex does the storing alone, for code that sets the choice.
 */
#include "ui/framework/widgets/DropdownSelector.h"

#include <fmt/format.h>

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/Text.h"
#include "ui/framework/manager/BackKeyHandler.h"
#include "ui/framework/widgets/ButtonToggle.h"

namespace Qel {
namespace {

const Registered<DropdownSelector> registered;

}  // namespace

void DropdownSelector::Fields(FieldVisitor& f) {
  f("toggleGroup", toggleGroup);
  f("leftButton", leftButton);
  f("rightButton", rightButton);
  f("openButton", openButton);
  f("closeButton", closeButton);
  f("numeratorText", numeratorText);
  f("denominatorText", denominatorText);
}

void DropdownSelector::OnCreate() {
  toggles = toggleGroup->object->GetAllInChildren<ButtonToggle>(Inactive::Include);
  // The index is copied into the listener, so the order of the toggles at creation decides what
  // each one stands for.
  for (int i = 0; i < std::ssize(toggles); ++i) toggles[i]->OnToggleOn.Add(this, [this, i] { Choose(i); });
  leftButton->onClick.Add(this, [this] { Step(-1); });
  rightButton->onClick.Add(this, [this] { Step(1); });
  if (openButton) openButton->onClick.Add(this, [this] { ShowToggleButton(!toggleGroup->object->IsActiveSelf()); });
  if (closeButton) closeButton->onClick.Add(this, [this] { ShowToggleButton(false); });
  // The open list takes the back key.
  toggleGroup->object->GetOrAdd<BackKeyHandler>()->PressBackKeyAction.Add(this, [this] { ShowToggleButton(false); });
  SetSelectedIndex(selectedIndex);
  ShowToggleButton(false);
}

void DropdownSelector::SetSelectedIndex(int index) {
  selectedIndex = index;
  // Toggle raises no OnToggleOn, so this doesn't lead back into Choose.
  for (int i = 0; i < std::ssize(toggles); ++i) toggles[i]->Toggle(i == index);
  // Counted from one for the player: index 2 of 5 reads "3" and "/5".
  numeratorText->SetText(fmt::format("{}", index + 1));
  denominatorText->SetText(fmt::format("/{}", toggles.size()));
}

void DropdownSelector::SetInteractable(bool value) const {
  // The close button is left out, so an open list can still be closed.
  for (const Ref<Button>& button : {leftButton, rightButton, openButton}) {
    if (button) button->SetInteractable(value);
  }
}

void DropdownSelector::ShowToggleButton(bool show) const {
  toggleGroup->object->SetActive(show);
  if (closeButton) closeButton->object->SetActive(show);
}

void DropdownSelector::Step(int count) {
  const int size = int(toggles.size());
  // The added size keeps the remainder from going negative: of 5, a step back from 0 gives 4, and
  // a step on from 4 gives 0.
  if (size > 0) Choose((selectedIndex + count + size) % size);
}

void DropdownSelector::Choose(int index) {
  SetSelectedIndex(index);
  ShowToggleButton(false);
  OnSelectChanged(index);
}

}  // namespace Qel
