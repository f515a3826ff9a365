#pragma once

#include "app/states/GameState.h"

namespace Qel {

// A state that talks to the home server. However its work goes wrong, the player is told and the application starts
// anew: no failure leaves it standing.
class OnlineState : public GameState {
 protected:
  // Lets `flow` run for as long as this state does. If it fails: the network dialog, then the reboot.
  void Begin(Task<> flow);
  // Ends the session, and switches to the boot.
  Task<> Reboot();
  // The switch alone; the home connection calls it when it has ended the session itself.
  virtual void GoBoot();

 private:
  void OnCreate() final;
  Task<> Supervise(Task<> flow);
};

}  // namespace Qel
