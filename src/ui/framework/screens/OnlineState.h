#pragma once

#include "shell/GameState.h"

namespace Qel {

// A state that talks to the home server. On any failure the player is told and the application reboots, so the state
// never hangs.
class OnlineState : public GameState {
 protected:
  // Runs `flow` until this state exits. If it fails, the network dialog is shown and the application reboots.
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
