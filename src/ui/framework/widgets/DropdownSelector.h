#pragma once

#include "engine/object/Event.h"
#include "engine/scene/Component.h"

namespace Qel {

class Button;
class ButtonToggle;
class ButtonToggleGroup;
class Text;

// Picks one of a fixed list of options: from a list that opens, or with arrows that go round. The options are the
// toggles below `toggleGroup`, in their order.
class DropdownSelector final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  int SelectedIndex() const { return selectedIndex; }
  // Raises no event.
  void SetSelectedIndex(int index);
  // Whether the arrows and the list can be used.
  void SetInteractable(bool value) const;
  void ShowToggleButton(bool show) const;

  Event<int> OnSelectChanged;  // by the player

 private:
  void OnCreate() override;
  void OnDisable() override { ShowToggleButton(false); }
  void Step(int count);
  void Choose(int index);

  Ref<ButtonToggleGroup> toggleGroup;  // its object is the list
  Ref<Button> leftButton;
  Ref<Button> rightButton;
  Ref<Button> openButton;
  Ref<Button> closeButton;  // may be missing. Lies behind the open list, so that a tap beside it closes it
  Ref<Text> numeratorText;
  Ref<Text> denominatorText;

  std::vector<Ref<ButtonToggle>> toggles;
  int selectedIndex = 0;
};

}  // namespace Qel
