#pragma once

#include <deque>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "battle/protocol/JoinRefusal.h"
#include "battle/session/StateBattleRule.h"
#include "battle/session/UserData.h"
#include "core/Ranged.h"
#include "engine/object/Own.h"
#include "engine/physics/ColliderShape.h"

namespace Qel {

class BusrunController;
class GreetingArea;
class MatchOpening;

// The team battle. The players gather, watch the opening flights, ride in on buses, and then rob the city and each
// other until the time is up. Where the server's role runs, the rule owns the clocks and moves through the phases;
// an online client follows the record in each snapshot.
class StateBattleTeamSurvival final : public StateBattleRule {
 public:
  using Progress = TeamSurvivalProgress;
  static constexpr int32_t FirstTeamId = 100000;

  StateBattleTeamSurvival();
  ~StateBattleTeamSurvival() override;
  Task<> Start() override;
  void FrameStep() override;

  bool CanJoin() const override { return !IsIn(Progress::Finish); }
  bool CanPlayerControl() const override { return IsGathering() || IsPlaying(); }
  bool IsShowBadge() const override { return IsIn(Progress::StartEvent) || IsPlaying(); }
  bool CanAttack() const override { return CanPlayerControl() || IsIn(Progress::Finish); }
  bool CanGiveDamage() const override { return IsPlaying(); }
  bool CanAutoHeal() const override { return CanPlayerControl(); }
  bool CanChargeGangSkillPower() const override { return IsPlaying(); }
  bool CanGetGold() const override { return IsPlaying(); }
  bool CanUseCard() const override { return IsPlaying(); }
  bool CanUseSkill() const override { return IsPlaying(); }
  bool CanPostInitBot() const override { return TeamProgress() >= Progress::StartEvent; }
  bool IsSyncLocalPlayerPositionToPlayerServer() const override { return !IsIn(Progress::Invalid); }
  bool IsSyncPlayerServerPositionToPlayerClient() const override {
    return !IsIn(Progress::Invalid) && !IsIn(Progress::Finish);
  }
  bool IsGameFinish() const override { return IsIn(Progress::Finish); }
  bool CanViewNetworkCondition() const override { return !IsIn(Progress::Invalid); }
  bool CanLeaveBus() const override;

  Progress TeamProgress() const override { return progress.Value(); }
  bool IsPlaying() const { return IsIn(Progress::PlayingRobberyPhase) || IsIn(Progress::PlayingEscapePhase); }
  // One team is left, and has a few seconds to pick up what lies around.
  bool IsKingpinMode() const override { return isStartedKingpinPlayerMode; }
  // The seconds played in the robbery phase.
  float GameTime() const override { return timeOfRobberyPhase.Value().max - timeOfRobberyPhase.Value().value; }
  // The robbery's clock stands still meanwhile.
  bool IsPlayingBusrunIntro() const;
  // How many players the stage takes.
  int32_t PlaceCount() const;

  Task<> OnEventJoinRequest(ConnectionId connection, Packet::JoinRequest request) override;
  void OnPlayerGoldChanged(int32_t difference) override;
  void OnPlayerDied(PlayerServer& player) override;
  void OnPlayerLeft(PlayerServer& player) override;
  Packet::Shared<Packet::BattleSync> CreateBattleSync() override;
  void OnEvent(const Packet::BattleSync& sync) override;

  ReactiveProperty<Progress> progress;
  // The seconds that are left of each phase.
  ReactiveRangedFloat timeOfGreeting;
  ReactiveRangedFloat timeOfStartCountDown;
  ReactiveRangedFloat timeOfRobberyPhase;
  ReactiveRangedFloat timeOfEscapePhase;  // the match never enters the escape phase
  // Of all players together; enemies don't count.
  ReactiveRangedInt totalGetGold;
  ReactiveRangedInt highestTotalGetGold;
  ReactiveRangedInt totalPlayerCount;
  ReactiveRangedInt alivePlayerCount;
  int32_t joinedUserCount = 0;             // the places that users and bots have taken
  Ref<BusrunController> busrunController;  // empty on a stage without buses

 private:
  // Where a newcomer belongs.
  struct Place {
    int32_t teamId = 0;
    int32_t busRouteIndex = 0;
    RigidPose pose;
  };

  bool IsIn(Progress phase) const { return progress.Value() == phase; }
  bool IsGathering() const { return IsIn(Progress::Greeting) || IsIn(Progress::GreetingAfter); }
  void OnDestroy() override;

  // --- StateBattleTeamSurvival.cpp: the start, and the record ---
  void SetupStage();
  void SetupClocks();
  void SetupComputerPlayers();
  bool IsViewReady() const;
  Task<> Reveal();

  // --- TeamSurvivalPhases.cpp ---
  void OnProgressChanged(Progress next, Progress previous);
  void CountPlayers();
  void StepGreeting(float deltaTime);
  void StepStartEvent(float deltaTime);
  void BeginRobbery();
  void StepRobbery(float deltaTime);
  void StepEscape(float deltaTime);
  void StepKingpin();
  void ChangeAttackable(bool attackable) const;
  Task<> ConcludeMatch();

  // --- TeamSurvivalJoins.cpp ---
  std::optional<Packet::JoinRefusal> CheckNewPlayer(const Battle::UserData& user) const;
  Place PlaceOf(int32_t index, const Battle::UserData& user) const;
  std::optional<RigidPose> TryGetPlayerSpawnPositionByTeamId(int32_t teamId, int64_t userId) const;
  std::optional<RigidPose> TryGetPlayerSpawnPositionByBusRoute(int32_t busRouteIndex) const;
  Task<Ref<PlayerServer>> TakePlace(Battle::UserData user);
  bool HasRoomForBot(int32_t reservedPlaces) const;
  std::string DrawBotName();
  Task<> CreateNextBotPlayer();
  Task<> CreateBotPlayer(Battle::UserData user);
  Task<> FillWithBots();
  Task<> SendEarlyResult(Ref<PlayerServer> player, ConnectionId connection);

  int32_t totalSessionPlayerNum = 1;         // once so many are ready, the greeting is cut short
  std::deque<Battle::UserData> plannedBots;  // those that the host names; they come before the random ones
  std::vector<std::string> unusedBotNames;
  Own<MatchOpening> opening;                                            // a battle server shows nothing, and has none
  std::map<int32_t, std::vector<Ref<GreetingArea>>> greetingAreaGroup;  // by bus route

  float currentUserJoinTimeoutForGreetingState = 0;  // an online battle waits this long for its first player
  float timeOfGreetingAfter = 0;
  float timeOfStartCountDown_TimeOut = 0;
  float autoCreateBotPlayerTimeCount = 0;
  bool isStartedKingpinPlayerMode = false;
  int32_t livingTeamNum = 0;
  bool isCheckKingpin = true;

  std::set<int64_t> playerUserIds;
  std::set<int64_t> audienceUserIdJoined;
  std::set<ConnectionId> joiningConnections;
  std::vector<Task<>> botCreations;
  Task<> botFilling;
};

// Keeps the range, and brings the value into it.
void SetClock(ReactiveRangedFloat& clock, float seconds);
// Keeps the range, and tells the listeners only of a change.
void SetCount(ReactiveRangedInt& counter, int32_t value);

}  // namespace Qel
