#pragma once

#include <limits>

#include "engine/task/Task.h"
#include "shell/GameState.h"

namespace Qel {

// The first state, and the target of every reboot: sets up the managers that are not ready, and waits for all.
class StateBoot : public GameState {
 public:
  // After this time, the managers that are still not ready are logged. The boot keeps waiting for them.
  static constexpr double WarningSeconds = 5;

  void FrameStep() override;

 private:
  void OnStart() override { SetUpManagers().EndWith(this).Ignore(); }
  Task<> SetUpManagers();
  // Called when all managers are ready.
  virtual void Finish();

  double warningTime = std::numeric_limits<double>::infinity();  // in real time
};

}  // namespace Qel
