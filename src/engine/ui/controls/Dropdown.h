#pragma once

#include "engine/scene/BoundEvent.h"
#include "engine/ui/controls/Selectable.h"

namespace Qel {

class Text;

// A choice of one among some texts. A tap opens a copy of its `list`, where that stands but above its neighbours and
// outside their masks; a tap beside the list closes it.
//
// The list is an inactive child. It holds one Toggle with a Text, in a layout group: the template of the rows.
class Dropdown : public Selectable {
 public:
  void Fields(FieldVisitor& f) override;

  const std::vector<std::string>& Options() const { return options; }
  // Chooses the first, and raises nothing.
  void SetOptions(std::vector<std::string> texts);
  int Value() const { return value; }
  // Kept among the options. Raises the event if that is a change.
  void SetValue(int index);
  void SetValueWithoutNotify(int index);
  Ref<Text> Caption() const { return caption; }

  void Open();
  void Close();
  // Empty while it is closed.
  Ref<RectTransform> OpenList() const { return openList; }

  void OnPointerClick(const PointerEvent&) override;

  BoundEvent<int> onValueChanged;

 private:
  void OnCreate() override { SetValueWithoutNotify(value); }
  void OnDisable() override;
  Ref<SceneObject> MakeShield();
  // Returns the height that they need.
  float AddRows();
  void ScrollToChosen() const;
  void Choose(int index);

  std::vector<std::string> options;
  int value = 0;
  Ref<Text> caption;  // shows the chosen one
  Ref<RectTransform> list;

  Ref<RectTransform> openList;  // on a shield over the whole canvas
};

}  // namespace Qel
