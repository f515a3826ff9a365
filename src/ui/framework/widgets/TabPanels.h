#pragma once

#include <vector>

#include "engine/object/Event.h"
#include "engine/scene/Component.h"

namespace Qel {

class ButtonToggle;

// A row of tabs, each with a panel. One panel shows, the first to begin with.
class TabPanels final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  int Selected() const { return selected; }
  // A tab without a panel changes nothing.
  void Select(int index);

  Event<int> onSelected;

 private:
  void OnCreate() override;

  std::vector<Ref<ButtonToggle>> tabs;
  std::vector<Ref<SceneObject>> panels;
  int selected = 0;
};

}  // namespace Qel
