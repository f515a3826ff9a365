#pragma once

#include "shell/GameState.h"

namespace Qel {

// The first state of a developer's scene: lets that scene's components start, and then boots as usual.
class StateDebug : public GameState {
  void OnStart() override;
  Task<> Boot();
};

}  // namespace Qel
