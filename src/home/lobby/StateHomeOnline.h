#pragma once

#include "app/states/OnlineState.h"

namespace Qel {

// Why the home is entered.
enum class HomeBootMode { Startup, AfterBattle, Introduction, Tutorial, MainMenu, Trial };

// The state of a player who is logged in and in no battle. It loads what the lobby needs, and keeps the session alive.
class StateHomeOnline : public OnlineState {
 public:
  struct Regulation {
    HomeBootMode bootMode = HomeBootMode::Startup;
  };

  Regulation regulation;

 private:
  void OnStart() override;
  Task<> Run();
  Task<> SendKeepAlive();
};

}  // namespace Qel
