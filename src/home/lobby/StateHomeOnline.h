#pragma once

#include "audio/IBgmChooser.h"
#include "battle/session/IAfterBattle.h"
#include "battle/session/UserData.h"
#include "engine/task/Source.h"
#include "online/platform/ParsedData.h"
#include "proto/Forward.h"
#include "ui/framework/manager/HomeUI.h"
#include "ui/framework/manager/IHomeState.h"
#include "ui/framework/screens/OnlineState.h"

namespace Qel {

class EarlyMatch;
class FooterPresenter;
class HeaderPresenter;
class HomeGangManager;
class Presenter;
class Scene;
class TeamPresenter;
struct MatchingParams;
struct TeamHandler;

// Why the home is entered.
enum class HomeBootMode { Startup, AfterBattle, Introduction, Tutorial, MainMenu, Trial };

// A screen of the lobby that has to ask the server again after another state, such as a draw, has run before it.
class IReloadable {
 public:
  virtual Task<> ReloadWhenResume() = 0;

 protected:
  ~IReloadable() = default;
};

// The state of a player who is logged in and in no battle. It loads what the lobby needs, shows the street with the
// player's gang and the lobby's screens before it, and keeps the session alive. Each topic below has a file.
class StateHomeOnline : public OnlineState, public IHomeState, public IBgmChooser, public IAfterBattle {
 public:
  struct Regulation {
    HomeBootMode bootMode = HomeBootMode::Startup;
    std::shared_ptr<const ::Home::GetBattleResult_Res> resBattleResult;  // may be null
  };

  // Null unless it is the running state.
  static Ref<StateHomeOnline> Running();

  std::optional<int32_t> ChooseBgmId(const ::GangData::Item& gang, bool isDeliveryMode) const override;
  void OnAfterBattle(Battle::Rule rule, std::shared_ptr<const ::Home::GetBattleResult_Res> response) override;

  // Covers the screen, hides the lobby, and makes Next the running state. Once that returns, the lobby is shown as it
  // was, and its screens reload. Null if the lobby is being left already.
  template <class Next>
  Task<Ref<Next>> SuspendForAsync(Next::Regulation next) {
    if (std::exchange(isLeaving, true)) co_return nullptr;
    co_await Suspend();
    co_return SuspendFor<Next>(std::move(next));
  }

  // --- What the lobby's buttons do (Menus.cpp) ---

  // Ends when the settings have closed.
  Task<> OpenConfig();
  // These end when the menu is open. The footer stays beside it.
  Task<> OpenBattleMenu();
  Task<> OpenFooterMenu(HomeUI id);

  // --- Before a match (Matching.cpp) ---

  // Fetches the battle's tables, new content and the present matches. Call it before a battle menu or a room; false if
  // something is missing, or the player has declined the download.
  static Task<bool> LoadDataRequiredForBattle();
  // True after the player was told that two of the team have the same gang, with which no battle starts.
  static Task<bool> IsGangTakenInTeam();
  // The player is ready for the team's battle, or no longer.
  static Task<> ChangePreparationStatus(bool isReady);
  // These decide for the team, or look for a match alone. A free match earns a vault, and so needs a free slot for it.
  Task<> StartRankMatch(::Home::GetCurrentMatch_Res_RankMatch match);
  Task<> StartFreeMatch(::Home::GetCurrentMatch_Res_FreeMatch match);
  // The player makes a private room, or joins one.
  Task<> StartCustomMatch();
  // Both end when the screen is open that waits for the match. From there it goes to the battle, or back to the lobby.
  Task<> StartSingleMatching(::enm::BattleMode battleMode, int32_t battleMatchId);
  // The home server searches for the whole team already.
  Task<> StartTeamMatching(::enm::BattleMode battleMode, int32_t battleMatchId, ::enm::MatchingMode matchingMode,
                           std::string matchingTicket);

  // --- Private rooms (Rooms.cpp) ---

  // Each ends when the player is in a room, or has given up. Call LoadDataRequiredForBattle first.
  // The player chooses a stage and the rules.
  Task<> ProcessCreateCustomBattle();
  // The player types the room's number. A number above 0 is there at first.
  Task<> ProcessJoinCustomBattle(int32_t matchingId);
  // Ends when the room's screen is open. From there it goes to the battle, or back to the lobby.
  Task<> ShowCustomBattleRoom(::common::CustomRoom room, ParticipantType participantType);

  // --- The departures (Departures.cpp). Only the first counts ---

  void GoTrialBattle();
  // Closes the settings, where it was chosen. A replay, which saves and earns nothing.
  Task<> GoTutorialBattle();
  // With the music of the player's main gang. The roster, if there is one, names the bots.
  void GoOfflineBattle(Battle::Regulation battle, std::shared_ptr<const ::common::BattleInitInfo> roster = {});
  // The match that the home server has invited the player to.
  void GoToBattle(::enm::BattleMode mode, const ::MatchingCompleted& match);
  // The match of a private room, which is never ranked.
  void GoCustomBattle(const ::common::GameliftSession& session, const ::common::BattleEnvironment& environment,
                      ParticipantType participantType);

  Regulation regulation;

 private:
  struct Departure;

  void OnStart() override;
  void OnDestroy() override;
  void OnReturn() override;
  void GoBoot() override;
  Task<> Run();
  Task<> LoadContent(Task<> tables);
  Task<> ShowOwnGang(Task<> tables) const;
  Task<Ref<HeaderPresenter>> PrepareHeader();
  Task<> ShowBanners();
  Task<> GreetPlayer();
  Task<Ref<FooterPresenter>> PrepareFooter();
  Task<> RunFooterMenu(Ref<Presenter> menu);
  // Returns whether the account is linked now.
  Task<bool> LinkAccount();
  Task<> SendKeepAlive();
  Task<> HandleLoginElsewhere();
  Task<> Suspend();
  Task<> Resume();

  Task<Ref<TeamPresenter>> PrepareTeam();
  Task<> OpenMatching(MatchingParams params);
  // Catches up with a search that has begun, or a match that was found, before the lobby was open.
  Task<> FollowEarlyMatch(Own<EarlyMatch> early);
  // The home server brings the whole team into a room, and out of it.
  void FollowTeamIntoRooms(TeamHandler& handler);
  // Goes to the match of a room whose screen is gone, since the game was started anew.
  Task<> FollowRoomToMatch(::CustomRoomMatchingCompleted match);

  // Links.cpp: the invitations that open the game.
  void OpenForLinks();
  // False if the link has to wait for the next OpenForLinks.
  Task<bool> ProcessUrlSchema(ParsedData link);
  Task<> Follow(ParsedData link);
  Task<> ProcessInviteCustomBattle(ParsedData link);
  Task<> ProcessInviteGame(ParsedData link);
  Task<> ProcessInviteTeam(ParsedData link);

  static Battle::UserData CreateGotoBattleUserData();
  // Throws std::invalid_argument for a match that can't be entered.
  static Departure DepartureTo(::enm::BattleMode mode, const ::MatchingCompleted& match);
  void Go(Departure departure);
  void RefuseMatch(const std::exception& reason);
  Task<> Depart(Departure departure);
  static Task<> PrepareToLeave();
  void Enter(Departure departure);

  Ref<Scene> street;
  Ref<HomeGangManager> gangs;
  std::vector<Ref<SceneObject>> hidden;  // while another state runs before the lobby
  bool hasGreeted = false;
  bool canFollowLinks = false;  // the lobby is open, and no other link is being followed
  bool isLeaving = false;
  Source<> opened{this};  // when the lobby has loaded
};

}  // namespace Qel
