#pragma once

#include "shell/GameState.h"

namespace Qel {

// The first state, and the target of every reboot: sets up the managers that are not ready, and waits for all.
class StateBoot : public GameState {
 public:
  // After this long, the log tells whom it is waiting for. It waits on all the same.
  static constexpr double PatienceSeconds = 5;

  void FrameStep() override;

 private:
  void OnStart() override;
  // All are ready.
  virtual void Finish();

  double complaintDue = 0;  // in real time
};

}  // namespace Qel
