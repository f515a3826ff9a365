/*
 * Prepares a team battle and carries its state between server and clients. Start builds the stage,
 * the clocks and the bots, loads the local player and the stage's population side by side, and
 * only then enters Greeting; from there the frame step moves the phases. SetupStage has to come
 * first, because the places, the buses and the opening are built on what it finds. Where the
 * server's role runs, this object is the source of the record that CreateBattleSync writes;
 * elsewhere OnEvent copies that record into the same clocks, counters and phase, so listeners work
 * alike in both roles.
 */
#include "battle/rules/team/StateBattleTeamSurvival.h"

#include "actor/Actor.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/PlayerShared.h"
#include "battle/rules/StagePopulation.h"
#include "battle/rules/team/BusrunController.h"
#include "battle/rules/team/MatchOpening.h"
#include "battle/server/BattleHost.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/stage/Stage.h"
#include "battle/stage/VictorySquare.h"
#include "engine/scene/Search.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Combine.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "proto/tables/ParamClient.pb.h"
#include "proto/tables/StageData.pb.h"
#include "shell/GameManager.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {

namespace {

// Nothing in this file reads the object. It is here for what its constructor does with the class
// and the rule's value, so it must not be dropped as unused.
const RuleKind<StateBattleTeamSurvival> teamSurvivalKind(Battle::Rule::TeamSurvival);

RangedFloat FullClock(float seconds) { return {.value = seconds, .max = seconds}; }

}  // namespace

// Works on a copy of the whole range and sets it back in one go: with a max of 90, a value of 120
// becomes 90. CountDown and OnEvent both rely on the clamp.
void SetClock(ReactiveRangedFloat& clock, float seconds) {
  RangedFloat next = clock.Value();
  next.value = seconds;
  next.Clamp();
  clock.SetValue(next);
}

// The counter takes differences, so going from 5 to 8 is an Add of 3.
void SetCount(ReactiveRangedInt& counter, int32_t value) {
  if (value != counter.Value().value) counter.Add(value - counter.Value().value);
}

// Defined here because the header only forward-declares MatchOpening, which the Own member needs
// as a complete type.
StateBattleTeamSurvival::StateBattleTeamSurvival() = default;
StateBattleTeamSurvival::~StateBattleTeamSurvival() = default;

void StateBattleTeamSurvival::OnDestroy() { opening.Reset(); }

// With 4 teams of 3 players there are 12 places, which users and bots share.
int32_t StateBattleTeamSurvival::PlaceCount() const {
  return battle->stageData->teamnum() * battle->stageData->playernum();
}

// Compares by the order of the phases, so leaving stays allowed in those after Run. Without buses
// it is false.
bool StateBattleTeamSurvival::CanLeaveBus() const {
  return busrunController && busrunController->CurPhase() >= BusrunController::Phase::Run;
}

bool StateBattleTeamSurvival::IsPlayingBusrunIntro() const {
  return busrunController && busrunController->CurPhase() == BusrunController::Phase::Intro;
}

// --- The start ---

Task<> StateBattleTeamSurvival::Start() {
  // Must be registered before the phase first changes, or the work tied to entering a phase would
  // not run.
  progress.ValueChangedWithPrevious.Add(this, &StateBattleTeamSurvival::OnProgressChanged);
  SetupStage();
  SetupClocks();
  if (battle->cockpit) battle->cockpit->ChangeBattleRule();
  if (battle->battleServer) SetupComputerPlayers();

  const Battle::Regulation& regulation = battle->regulation;
  const bool isPlayer = battle->battleClient && regulation.participantType == ParticipantType::Player;
  // Only asks for a pose and takes no place, since joinedUserCount stays as it is. It reads the
  // greeting areas and the buses, so SetupStage must have run.
  const Place place = PlaceOf(0, battle->battleUserData);
  const StagePopulation::Caps caps{
      .enemies = battle->stageData->enemynum(), .drones = battle->stageData->dronenum(), .finishesEnemyAreas = true};
  // Both loads run at the same time; a role that is absent contributes an empty task.
  co_await All(isPlayer ? battle->battleClient->PrepareLocalPlayer(place.teamId, place.pose) : Task<>(),
               battle->battleServer ? StagePopulation::Spawn(battle->battleServer.Get(), caps) : Task<>());

  if (battle->battleClient) {
    // Comes before the wait for the view below, which needs a viewed player to exist.
    if (!regulation.isOnline) battle->battleClient->Join();
    co_await opening->Preload(place.pose.position);
    // Offline, the greeting's clock waits until there is something to see.
    while (isPlayer && !regulation.isOnline && !IsViewReady()) co_await NextFrame();
    // Not awaited: online, the greeting may begin while the view is still being put together.
    Reveal().EndWith(this).Ignore();
  }
  progress.SetValue(Progress::Greeting);
  // FrameStep does nothing until this is set, so no clock moves during the loading above.
  isReady = true;
}

void StateBattleTeamSurvival::SetupStage() {
  for (const Ref<GreetingArea>& area : FindObjectsOfType<GreetingArea>()) {
    // A group comes into being with its first area, so a group that exists is never empty; the
    // random draw of an area depends on that.
    greetingAreaGroup[static_cast<int32_t>(area->busRoute)].push_back(area);
  }
  VictorySquareManager::I()->OnSetupBeforeGreetingPhase();
  if (battle->stageSettings && battle->stageSettings->busrunPrefab) {
    busrunController = Instantiate(battle->stageSettings->busrunPrefab)->GetOrAdd<BusrunController>();
    busrunController->Init(battle);
  }
  // Needs the bus controller made just above, if there is one. Code that uses the opening outside
  // a client has to test for it.
  if (battle->battleClient) opening = MakeOwn<MatchOpening>(battle->stageSettings, busrunController);
}

void StateBattleTeamSurvival::SetupClocks() {
  const BattleParamSettings::TeamBattle& rules = BattleParams().teamBattle;
  const Battle::Regulation& regulation = battle->regulation;
  // The order decides: isUseGameLift is tested first and wins over isOnline.
  timeOfGreeting.SetValue(FullClock(regulation.isUseGameLift ? rules.gameLiftMatchingTime
                                    : regulation.isOnline    ? rules.onlineMatchingTime
                                                             : rules.offlineMatchingTime));
  timeOfGreetingAfter = rules.startFadeOutTime + rules.startFadeWaitTime;
  // The countdown lasts as long as the camera flights, so the robbery doesn't begin before they
  // have had their time.
  timeOfStartCountDown.SetValue(FullClock(MatchOpening::FlightTime(battle->stageSettings.Get())));
  timeOfRobberyPhase.SetValue(FullClock(rules.robberyPhaseTime));
  timeOfEscapePhase.SetValue(FullClock(rules.escapePhaseTime));
  currentUserJoinTimeoutForGreetingState = float(ParamClientCatalog::I()->GetByKey("BATTLE_SERVER_TIMEOUT").param01());
  totalGetGold.SetValue({.max = rules.targetGold});
  highestTotalGetGold.SetValue({.max = rules.targetGold});
}

// The host names the bots. Online, the bots and the enemies are as strong as its users' ranks ask for.
void StateBattleTeamSurvival::SetupComputerPlayers() {
  const BattleHost* host = battle->host.Get();
  if (!host) return;
  // Spectators count too, as they do in StepGreeting: 3 players and 1 spectator make 4. An empty
  // host still gives 1.
  totalSessionPlayerNum = std::max(1, host->PlayerCount() + host->AudienceCount());
  std::ranges::move(host->PlannedBots(), std::back_inserter(plannedBots));
  if (battle->regulation.isOnline) battle->battleServer->SetEnemyBalanceSetting(host->AverageBattlePoint());
}

// Reads the cockpit without a test, so it may be called only where a client runs.
bool StateBattleTeamSurvival::IsViewReady() const {
  const Ref<PlayerShared> viewed = battle->cockpit->targetPlayer;
  return viewed && viewed->actor->isPartsCombined;
}

Task<> StateBattleTeamSurvival::Reveal() {
  while (!IsViewReady()) co_await NextFrame();
  // GreetingAfter is timed for the start's own fade-out, so a view that is ready only then leaves
  // the fade alone.
  if (!IsIn(Progress::GreetingAfter) && !battle->IsExiting()) UIManager::I()->uiTransitionFade->End();
}

// --- The record ---

void StateBattleTeamSurvival::OnPlayerGoldChanged(int32_t difference) {
  totalGetGold.Add(difference);
  // A high-water mark: after +50 and -20 the total is 30 and the highest stays 50.
  SetCount(highestTotalGetGold, std::max(highestTotalGetGold.Value().value, totalGetGold.Value().value));
}

Packet::Shared<Packet::BattleSync> StateBattleTeamSurvival::CreateBattleSync() {
  Packet::Shared<Packet::BattleSync> shared;
  Packet::BattleSync& sync = shared.Edit();
  sync.progress = static_cast<int32_t>(progress.Value());
  // Only the values travel. The ranges come from SetupClocks, which each side runs for itself.
  sync.timeOfGreeting = timeOfGreeting.Value().value;
  sync.timeOfStartCountDown = timeOfStartCountDown.Value().value;
  sync.timeOfRobberyPhase = timeOfRobberyPhase.Value().value;
  sync.totalGetGold = totalGetGold.Value().value;
  sync.highestTotalGetGold = highestTotalGetGold.Value().value;
  if (busrunController) sync.busSync = busrunController->CreateBusSync();
  return shared;
}

void StateBattleTeamSurvival::OnEvent(const Packet::BattleSync& sync) {
  // With the server's role in the same process, this rule already holds the values that the record
  // was made from.
  if (battle->battleServer) return;
  SetClock(timeOfGreeting, sync.timeOfGreeting);
  SetClock(timeOfStartCountDown, sync.timeOfStartCountDown);
  SetClock(timeOfRobberyPhase, sync.timeOfRobberyPhase);
  SetCount(totalGetGold, sync.totalGetGold);
  SetCount(highestTotalGetGold, sync.highestTotalGetGold);
  SetCount(totalPlayerCount, sync.totalPlayerCount);
  SetCount(alivePlayerCount, sync.alivePlayerCount);
  isStartedKingpinPlayerMode = sync.isKingpinMode;
  // A server that is still starting is as good as greeting.
  const Progress reported = std::clamp(Progress{sync.progress}, Progress::Greeting, Progress::Exit);
  // Set after the clocks and counts, so that the phase's listeners find them up to date. A
  // snapshot may skip phases, and OnProgressChanged then sees the jump as one step.
  if (!IsIn(reported)) progress.SetValue(reported);
  if (busrunController && sync.busSync) busrunController->SyncMemberCount(*sync.busSync);
}

}  // namespace Qel
