#pragma once

#include "core/IGameSystem.h"
#include "core/Singleton.h"

namespace Qel {

// Opens the developers' menu over the game, if the command line asks for it.
class DebugManager : public Singleton<DebugManager>, public IGameSystem {
 public:
  void Setup() override;
  bool IsReady() const override { return ready; }

 private:
  bool ready = false;
};

}  // namespace Qel
