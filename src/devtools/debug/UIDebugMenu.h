#pragma once

#include <functional>
#include <vector>

#include "devtools/ToolPanel.h"

namespace Qel {

class UIDebugLogWindow;

// The developers' menu over the game. It switches the read-outs on and off, and opens the log.
class UIDebugMenu : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  struct ReadOut {
    Ref<Toggle> toggle;
    Ref<SceneObject> box;
    std::function<std::string()> read;  // may return nothing to show
  };

  void OnCreate() override;
  void Add(std::string caption, std::function<std::string()> read);

  Ref<SceneObject> menu;
  Ref<SceneObject> readOutColumn;
  Ref<UIDebugLogWindow> logWindow;
  std::vector<ReadOut> readOuts;
};

}  // namespace Qel
