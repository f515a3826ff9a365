#pragma once

#include "devtools/ToolPanel.h"
#include "engine/task/Source.h"

namespace Qel {

// The developers' boot menu: which home server to log in to, if any, where the served content comes from, and whether
// to begin with the battle tutorial. All but the SSL switch is there again at the next start.
class UIDebugBoot : public Component {
 public:
  // Shows the menu before the managers are set up, if the command line asks for it, and ends when it is left.
  static Task<> Choose();

 private:
  void OnCreate() override;
  void AddAssetSettings(const ToolPanel& screen);
  void AddNetworkSettings(const ToolPanel& screen);
  void SelectPreset();
  // Moves to the chosen server and content. If the address is none, or the branch has no name, says so and stays.
  void Boot(bool withBattleTutorial);
  std::string AssetServer() const;

  Ref<Dropdown> managedAssetsDropdown;
  Ref<InputField> managedAssetsInputField;
  Ref<Toggle> useHomeNetworkToggle;
  Ref<InputField> userCodeInputField;
  Ref<Dropdown> homeL4AddressDropdown;
  Ref<InputField> homeL4AddressInputField;
  Ref<Toggle> sslToggle;
  Ref<Toggle> useStorePurchaseToggle;
  Ref<Toggle> enableSceneOptimizationToggle;
  Ref<Button> battleTutorialButton;
  Ref<Text> message;
  Source<> booted{this};
};

}  // namespace Qel
