#pragma once

#include "shell/GameState.h"

namespace Qel {

// A state that talks to the home server. However its work goes wrong, the player is told and the application starts
// anew: no failure leaves it standing.
class OnlineState : public GameState {
 protected:
  // Lets `flow` run for as long as this state does. If it fails: the network dialog, then the reboot.
  void Begin(Task<> flow);
  // Ends the session, and switches to the boot.
  Task<> Reboot();
  // Covers the screen, and switches. The home connection calls it when the session has ended, for whatever reason.
  virtual void GoBoot();

  static void LoadEmptyScene();
  static void FadeOutMusic();

 private:
  void OnCreate() final;
  Task<> Supervise(Task<> flow);
};

}  // namespace Qel
