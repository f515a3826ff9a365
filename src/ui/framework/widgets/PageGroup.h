#pragma once

#include <string>
#include <vector>

#include "engine/object/Event.h"
#include "engine/scene/Component.h"

namespace Qel {

class Button;
class Text;

// Steps through a list of labels with a previous and a next button.
class PageGroup final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // -1 until it is set.
  int Value() const { return value; }
  // A value beyond the labels stops at their end, or with `isRotation` goes to the other end.
  void SetValueWithoutNotify(int newValue);
  // Raises the event if that is a change.
  void SetValue(int newValue);
  // The label of the value.
  const std::string& Label() const { return labels.at(value); }
  void SetInteractable(bool on);

  std::vector<std::string> labels;
  Event<int> onValueChanged;

 private:
  void OnCreate() override;

  void ShowButtons() const;

  bool isRotation = false;
  bool isInteractable = true;
  Ref<Button> buttonPagePrev;
  Ref<Button> buttonPageNext;
  Ref<Text> textPageLabel;
  int value = -1;
};

}  // namespace Qel
