#pragma once

#include "engine/task/Task.h"
#include "shell/GameState.h"

namespace Qel {

// What a battle server does between its boot and each match: it reads its options, and asks the home server where the
// content is. It needs no login. docs/battle-server.md has the options.
class StateServerStart : public GameState {
 private:
  void OnStart() override;
  Task<> Run();
};

}  // namespace Qel
