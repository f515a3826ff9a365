#pragma once

#include <functional>
#include <vector>

#include "devtools/ToolPanel.h"
#include "devtools/debug/DebugCommands.h"

namespace Qel {

class UIDebugLogWindow;

// The developers' menu over the game. It switches the read-outs on and off, opens the log, commands a battle whose
// server runs in this program, and opens the older screens of private rooms in the lobby.
class UIDebugMenu : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  struct ReadOut {
    Ref<Toggle> toggle;
    Ref<SceneObject> box;
    std::function<std::string()> read;  // may return nothing to show
    bool isConstant = false;            // it is read once, as it is switched on
  };
  struct HeldCommand {
    Ref<Toggle> toggle;
    const DebugCommand& command;
    bool isRunning = false;
  };

  void OnCreate() override;
  Ref<Toggle> Add(std::string caption, std::function<std::string()> read, bool isConstant = false);
  void AddCommands();
  void StepCommands();

  Ref<SceneObject> menu;
  Ref<SceneObject> commandColumn;
  Ref<SceneObject> roomButtons;
  Ref<SceneObject> battleHud;
  Ref<SceneObject> readOutColumn;
  Ref<UIDebugLogWindow> logWindow;
  std::vector<ReadOut> readOuts;
  Ref<Toggle> aimToggle;
  Ref<Toggle> commandToggle;
  std::vector<HeldCommand> heldCommands;
};

}  // namespace Qel
