#pragma once

#include "audio/IBgmChooser.h"
#include "ui/framework/manager/IHomeState.h"
#include "ui/framework/screens/OnlineState.h"

namespace Qel {

class LobbyDoor;

// Why the home is entered.
enum class HomeBootMode { Startup, AfterBattle, Introduction, Tutorial, MainMenu, Trial };

// The state of a player who is logged in and in no battle. It loads what the lobby needs, shows the street with the
// player in it and the lobby's door before them, and keeps the session alive.
class StateHomeOnline : public OnlineState, public IHomeState, public IBgmChooser {
 public:
  struct Regulation {
    HomeBootMode bootMode = HomeBootMode::Startup;
  };

  std::optional<int32_t> ChooseBgmId(const ::GangData::Item& gang, bool isDeliveryMode) const override;

  Regulation regulation;

 private:
  void OnStart() override;
  void GoBoot() override;
  Task<> Run();
  Task<Ref<LobbyDoor>> PrepareDoor();
  void TakeLinks(Ref<LobbyDoor> door);
  Task<> SendKeepAlive();
  Task<> HandleLoginElsewhere();
};

}  // namespace Qel
