#pragma once

#include "audio/IBgmChooser.h"
#include "battle/session/IAfterBattle.h"
#include "battle/session/UserData.h"
#include "proto/Forward.h"
#include "ui/framework/manager/IHomeState.h"
#include "ui/framework/screens/OnlineState.h"

namespace Qel {

class LobbyDoor;

// Why the home is entered.
enum class HomeBootMode { Startup, AfterBattle, Introduction, Tutorial, MainMenu, Trial };

// The state of a player who is logged in and in no battle. It loads what the lobby needs, shows the street with the
// player in it and the lobby's door before them, and keeps the session alive.
class StateHomeOnline : public OnlineState, public IHomeState, public IBgmChooser, public IAfterBattle {
 public:
  struct Regulation {
    HomeBootMode bootMode = HomeBootMode::Startup;
    std::shared_ptr<const ::Home::GetBattleResult_Res> resBattleResult;  // may be null
  };

  std::optional<int32_t> ChooseBgmId(const ::GangData::Item& gang, bool isDeliveryMode) const override;

  // The departures (Departures.cpp). Only the first counts.
  void GoTrialBattle();
  // A replay, which saves and earns nothing.
  void GoTutorialBattle();
  // A team battle against bots. The home server hosts and rewards it; if it doesn't, the match is offline and earns
  // nothing.
  void GoMatch();
  // With the music of the player's main gang. The roster, if there is one, names the bots.
  void GoOfflineBattle(Battle::Regulation battle, std::shared_ptr<const ::common::BattleInitInfo> roster = {});
  // The match that the home server has invited the player to.
  void GoToBattle(::enm::BattleMode mode, const ::MatchingCompleted& match);
  // The match of a private room, which is never ranked.
  void GoCustomBattle(const ::common::GameliftSession& session, const ::common::BattleEnvironment& environment,
                      ParticipantType participantType);
  void OnAfterBattle(Battle::Rule rule, std::shared_ptr<const ::Home::GetBattleResult_Res> response) override;

  Regulation regulation;

 private:
  struct Departure;

  void OnStart() override;
  void GoBoot() override;
  Task<> Run();
  Task<Ref<LobbyDoor>> PrepareDoor(Task<> tables);
  void TakeLinks(Ref<LobbyDoor> door);
  Task<> SendKeepAlive();
  Task<> HandleLoginElsewhere();
  static Battle::UserData CreateGotoBattleUserData();
  Task<> ChooseOfflineBattle();

  // Throws std::invalid_argument for a match that can't be entered.
  static Departure DepartureTo(::enm::BattleMode mode, const ::MatchingCompleted& match);
  void Go(Departure departure);
  Task<> Depart(Departure departure);
  Task<> DepartForMatch();
  // Fails if the home server invites the player to no match within a few seconds.
  Task<Departure> RequestMatch();
  static Task<> PrepareToLeave();
  void Enter(Departure departure);

  bool isDeparting = false;
};

}  // namespace Qel
