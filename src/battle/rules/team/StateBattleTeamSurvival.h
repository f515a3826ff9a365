#pragma once

#include <deque>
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
  bool CanViewNetworkCondition() const override { return !IsIn(Progress::Invalid); }
  bool CanLeaveBus() const override;

  Progress TeamProgress() const override { return progress.Value(); }
  bool IsPlaying() const { return IsIn(Progress::PlayingRobberyPhase) || IsIn(Progress::PlayingEscapePhase); }
  // One team is left, and has a few seconds to pick up what lies around.
  bool IsKingpinMode() const override { return isKingpinMode; }
  // The seconds played in the robbery phase.
  float GameTime() const override { return timeOfRobberyPhase.Value().max - timeOfRobberyPhase.Value().value; }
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
  // Of all players together; enemies don't count.
  ReactiveRangedInt totalGetGold;
  ReactiveRangedInt highestTotalGetGold;
  ReactiveRangedInt totalPlayerCount;
  ReactiveRangedInt alivePlayerCount;
  Ref<BusrunController> busrunController;  // empty on a stage without buses

  // The server's host may set these two before the greeting begins.
  int32_t expectedParticipants = 1;          // once so many are ready, the greeting is cut short
  std::deque<Battle::UserData> plannedBots;  // they come before the random ones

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
  bool IsViewReady() const;
  Task<> Reveal();

  // --- TeamSurvivalPhases.cpp ---
  void OnProgressChanged(Progress next, Progress previous);
  void CountPlayers();
  void StepGreeting(float deltaTime);
  void StepStartEvent(float deltaTime);
  void BeginRobbery();
  void StepRobbery(float deltaTime);
  void StepKingpin();
  void ChangeAttackable(bool attackable) const;
  Task<> ConcludeMatch();

  // --- TeamSurvivalJoins.cpp ---
  std::optional<Packet::JoinRefusal> CheckNewPlayer(const Battle::UserData& user) const;
  Place PlaceOf(int32_t index, const Battle::UserData& user) const;
  Task<Ref<PlayerServer>> TakePlace(Battle::UserData user);
  bool HasRoomForBot(int32_t reservedPlaces) const;
  Task<> CreateNextBotPlayer();
  Task<> FillWithBots();
  Task<> SendEarlyResult(Ref<PlayerServer> player, ConnectionId connection);

  Own<MatchOpening> opening;  // a battle server shows nothing, and has none
  std::vector<Ref<GreetingArea>> greetingAreas;

  float joinTimeout = 0;  // an online battle waits this long for its first player
  float timeOfGreetingAfter = 0;
  float startEventHoldTime = 0;
  float autoCreateBotPlayerTimeCount = 0;
  bool isKingpinMode = false;
  bool isKingpinAnnounced = false;

  int32_t joinedUserCount = 0;  // the places that users and bots have taken
  std::set<int64_t> playerUserIds;
  std::set<int64_t> audienceUserIds;
  std::set<ConnectionId> joiningConnections;
  std::vector<Task<>> botCreations;
  Task<> botFilling;
};

// Keeps the range, and brings the value into it.
void SetClock(ReactiveRangedFloat& clock, float seconds);
// Keeps the range, and tells the listeners only of a change.
void SetCount(ReactiveRangedInt& counter, int32_t value);

}  // namespace Qel
