#pragma once

#include "ui/framework/screens/OnlineState.h"

namespace Qel {

// Runs the developers' scene that the command line asks for, in place of the game. The login enters it as soon as the
// servers are known, so it needs no account. It is all that can run without a home server, and is then the model viewer
// by default.
class StateDevTool : public OnlineState {
 public:
  static bool IsWanted();

 private:
  void OnStart() override { Begin(Run()); }
  Task<> Run();
};

}  // namespace Qel
