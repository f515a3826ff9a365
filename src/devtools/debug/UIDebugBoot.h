#pragma once

#include "devtools/ToolPanel.h"
#include "engine/task/Source.h"

namespace Qel {

// The developers' boot menu: which home server to log in to, and whether to begin with the battle tutorial. The address
// and the scene optimization are there again at the next start.
class UIDebugBoot : public Component {
 public:
  // Shows the menu before the run's first login, if the command line asks for it, and ends when it is left.
  static Task<> Choose();

 private:
  void OnCreate() override;
  void SelectPreset();
  // Moves to the chosen server. If the address is none, says so and stays.
  void Boot(bool withBattleTutorial);

  Ref<Dropdown> homeL4AddressDropdown;
  Ref<InputField> homeL4AddressInputField;
  Ref<Toggle> sslToggle;
  Ref<Toggle> enableSceneOptimizationToggle;
  Ref<Text> message;
  Source<> booted{this};
};

}  // namespace Qel
