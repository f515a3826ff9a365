// What a cockpit shows and plays in the phases of a team battle, and during the bus ride.

#include "audio/SoundManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/cockpit/PlayerConditionCameraEffectController.h"
#include "battle/hud/UIBattleAnnounce.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/hud/audience/UIBattleViewModeCount.h"
#include "battle/hud/deck/UIBattleDeck.h"
#include "battle/hud/floats/UIFloatRoot.h"
#include "battle/hud/match/UIBattleCountDown.h"
#include "battle/hud/match/UIBattleFallingMoney.h"
#include "battle/hud/match/UIBattleGreeting.h"
#include "battle/hud/match/UIBattleLanding.h"
#include "battle/hud/match/UIBattleMap.h"
#include "battle/hud/match/UIBattleMatchingLobby.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/rules/team/BusrunController.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "engine/scene/Template.h"
#include "render/postfx/ScreenTransitionEffect.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"
#include "ui/settings/UIConfig.h"

namespace Qel {

namespace {

// The face of the viewed player, or else of the first team mate who rides on that route. It may be empty.
std::string FacePathOnRoute(const PlayerShared& viewed, int routeIndex) {
  const auto& players = viewed.battle->battleClient->players;
  const auto mate = std::ranges::find_if(players, [&](const Ref<PlayerClient>& player) {
    return !player->IsEnemy() && player->teamId == viewed.teamId && player->busRouteIndex == routeIndex;
  });
  // With no mate on the route the path stays empty, and the end iterator is not read.
  if (mate == players.end()) return {};
  const PlayerShared& rider = viewed.busRouteIndex == routeIndex ? viewed : **mate;
  return rider.userData.characterCustomData->FaceIconImagePath();
}

// The smaller count keeps every route index valid for busrunPaths: three routes on a stage with
// two paths give 2, so only routes 0 and 1 are drawn.
int MappedRouteCount(const BusrunController& run, const StageSettings& stage) {
  return std::min(run.RouteCount(), int(stage.busrunPaths.size()));
}

}  // namespace

// Views are registered by rule, and the early returns leave the others null. The tutorial stops
// after the view mode count, rules other than TeamSurvival stop after the map, and a spectator
// gets no landing or falling money view. Code that uses these views has to allow for null.
Task<> Cockpit::SetupMatchViews() {
  // It lies on a higher canvas than the views that come and go beneath it when the cockpit changes.
  uiBattleViewModeCount = co_await UIManager::I()->Register<UIBattleViewModeCount>(
      UI::Canvas::Common, "UI/Battle/UIBattleViewModeCount", this);
  if (battle->regulation.rule == Battle::Rule::Tutorial) co_return;
  uiBattleMap = co_await RegisterView<UIBattleMap>("UI/Battle/UIBattleMap");
  uiBattleMap->battle = battle;
  if (battle->regulation.rule != Battle::Rule::TeamSurvival) co_return;

  uiBattleMatchingLobby = co_await RegisterView<UIBattleMatchingLobby>("UI/Battle/UIBattleMatchingLobby");
  uiBattleGreeting = co_await RegisterView<UIBattleGreeting>("UI/Battle/UIBattleGreeting");
  uiBattleCountDown = co_await RegisterView<UIBattleCountDown>("UI/Battle/UIBattleCountDown");
  // The greeting gets its battle before Setup is called on it.
  uiBattleMatchingLobby->battle = uiBattleGreeting->battle = uiBattleCountDown->battle = battle;
  uiBattleGreeting->Setup();
  if (IsAudience()) co_return;
  uiBattleLanding = co_await RegisterView<UIBattleLanding>("UI/Battle/UIBattleLanding");
  uiBattleLanding->battle = battle;
  uiBattleFallingMoney = co_await RegisterView<UIBattleFallingMoney>("UI/Battle/UIBattleFallingMoney");
}

void Cockpit::ChangeBattleRule() {
  const Ref<StateBattleTeamSurvival> rule = battle->RuleAs<StateBattleTeamSurvival>();
  if (!rule || !uiBattleAnnounce) return;
  // Removing first keeps a single subscription when this is called more than once, so an
  // announcement is not applied twice.
  rule->timeOfRobberyPhase.ValueChanged.Remove(this);
  rule->timeOfRobberyPhase.ValueChanged.Add(this, [this, rule](const RangedFloat& time) {
    if (!IsEnabled() || !rule->IsPlaying()) return;
    uiBattleAnnounce->ApplyTimeOfRobberyPhase(time.value);
    // The count of living players is refreshed only along with the phase time, not by an event of
    // its own.
    uiBattleAnnounce->ApplyLivingGangNum(rule->alivePlayerCount.Value().value);
  });
}

// --- The phases ---

void Cockpit::FollowMatchProgress() {
  using enum TeamSurvivalProgress;
  const TeamSurvivalProgress progress = battle->rule->TeamProgress();
  // The exchange stores the new phase and yields the one last shown, so each change is handled
  // once however often this is called. Phases that pass between two calls are not replayed: the
  // code below sees only the old and the new one.
  const TeamSurvivalProgress previous = std::exchange(shownMatchProgress, progress);
  if (progress == previous) return;

  Show(progress == PlayingRobberyPhase, UI::DisableFlag::BattleState, uiBattleCountDown);
  Show(progress == PlayingRobberyPhase, UI::DisableFlag::Cockpit, playerConditionCameraEffectController);
  // Comparing by order catches the crossing even if GreetingAfter itself was skipped between two
  // calls. It depends on the phases being declared in the order they are played.
  if (uiBattleGreeting && progress >= GreetingAfter && previous < GreetingAfter) uiBattleGreeting->SetupWantedPlayer();

  const BattleParamSettings::TeamBattle& times = BattleParams().teamBattle;
  const Ref<UITransitionFade> fade = UIManager::I()->uiTransitionFade;
  // The white fade begins on entering GreetingAfter and ends on leaving it, whichever phase comes
  // next. Touches still pass through it.
  if (progress == GreetingAfter) {
    fade->Begin({.time = times.startFadeOutTime,
                 .colorType = UITransitionFade::ColorType::White,
                 .blocksRaycasts = false,
                 .loadingUIDelayTime = 8});
  } else if (previous == GreetingAfter) {
    fade->End(times.startFadeInTime);
  }
  // Only the direct step from StartEvent plays the transition, so a cockpit that first sees the
  // match in the robbery phase skips it.
  if (progress == PlayingRobberyPhase && previous == StartEvent) PlayStageTransition();

  // An open settings window is closed and its HUD entry disabled, so that it does not stay over
  // the end of the match.
  if (progress == Finish) {
    UIConfig::CloseFor(this);
    if (uiBattleHud) uiBattleHud->SetEnableConfig(false, UI::DisableFlag::BattleState);
    Show(false, UI::DisableFlag::BattleState, uiBattleNetworkCondition);
  }
  // Exit is not passed on, so handlers of the phase change need no case for it.
  if (progress != Exit) OnChangedTeamSurvivalProgress(progress, previous);
  PlayAmbientSound();
}

// One PhaseViews value sets all of these views together, so a phase has to state every flag it
// wants on. The fight flag drives the deck, the falling money and the map, and also the team parts
// of the HUD and the map.
void Cockpit::ShowPhaseViews(const PhaseViews& shown) {
  constexpr UI::DisableFlag Reason = UI::DisableFlag::BattleState;
  Show(shown.fight, Reason, uiBattleDeck, uiBattleFallingMoney, uiBattleMap);
  Show(shown.floats, Reason, uiFloatRoot);
  Show(shown.lobby, Reason, uiBattleMatchingLobby);
  Show(shown.greeting, Reason, uiBattleGreeting);
  if (uiBattleVirtualPad) uiBattleVirtualPad->SetEnableActionPad(shown.pad, Reason);
  if (uiBattleHud) {
    uiBattleHud->SetEnableTeamSurvival(shown.fight, Reason);
    uiBattleHud->SetEnableConfig(shown.config, Reason);
  }
  if (uiBattleMap) uiBattleMap->SetEnableTeamSurvival(shown.fight);
}

void Cockpit::PlayStageTransition() const {
  // The effect is optional, and a stage without a prefab changes phase without one.
  if (!battle->stageSettings || !battle->stageSettings->screenEffectPrefab) return;
  Instantiate(battle->stageSettings->screenEffectPrefab)->Get<ScreenTransitionEffect>()->Play();
}

void Cockpit::PlayStageMusic() const {
  SoundManager& sound = *SoundManager::I();
  // The stage's own loop is the fallback, played only when the call for character and delivery
  // mode returns false.
  if (!sound.PlayBgmByCharacterAndDeliveryMode(0) && battle->stageSettings)
    sound.PlayBgm(battle->stageSettings->bgmLoop);
}

void Cockpit::PlayAmbientSound() const {
  const AssetRef<StageSettings>& stage = battle->stageSettings;
  // This runs on every phase change, and without the check each call would start another copy of
  // the loop.
  if (stage && !SoundManager::I()->IsPlayingSe(stage->seAmbient))
    SoundManager::I()->PlaySe(stage->seAmbient, /*isLoop=*/true);
}

// --- The bus ride ---

void Cockpit::SetRidingBus(bool isRiding) {
  // Boarding and leaving use the same reason, so what OnBusBoarded hides is what OnBusLeft gives
  // back.
  constexpr UI::DisableFlag Reason = UI::DisableFlag::Busrun;
  SetVisible(!isRiding, Reason);
  if (uiBattleHud) uiBattleHud->SetEnableTeamSurvival(!isRiding, Reason);
  if (uiBattleAnnounce) uiBattleAnnounce->SetEnableAnnounce(UIBattleAnnounce::Type::LiveGang, !isRiding, Reason);
}

void Cockpit::OnBusBoarded() {
  SetRidingBus(true);
  // The greeting view is shown for the ride to players but not to spectators.
  Show(!IsAudience(), UI::DisableFlag::BattleState, uiBattleGreeting);
}

void Cockpit::OnBusDeparted(BusrunController& run) {
  Show(true, UI::DisableFlag::BattleState, uiBattleLanding);
  const AssetRef<StageSettings>& stage = battle->stageSettings;
  const int viewedRoute = run.ViewedRouteIndex();
  // A viewed route without a path on this stage leaves the map as it is, and shownBusrun is not
  // set.
  if (!uiBattleMap || !targetPlayer || viewedRoute >= MappedRouteCount(run, *stage)) return;

  // Only the address is kept, so the controller must outlive the ride, until OnBusLeft clears it.
  shownBusrun = &run;
  uiBattleMap->SetBusrunMainPath(viewedRoute, stage->busrunPaths[size_t(viewedRoute)].positions,
                                 FacePathOnRoute(*targetPlayer, viewedRoute));
  for (int route = 0; route < MappedRouteCount(run, *stage); ++route) {
    // The viewed route was drawn above as the main path. With three mapped routes and route 1
    // viewed, routes 0 and 2 become sub paths.
    if (route == viewedRoute) continue;
    uiBattleMap->SetBusrunSubPath(route, stage->busrunPaths[size_t(route)].positions,
                                  FacePathOnRoute(*targetPlayer, route));
  }
  uiBattleMap->SetBusrunIconRotation(-stage->mapNorthDirection);
  uiBattleMap->SetVisibleBusrunPath(true);
  uiBattleMap->SetState(UIBattleMap::State::Large);
  uiBattleHud->MakeRoomForMap(true);
}

void Cockpit::ShowBusProgress() const {
  if (!shownBusrun || !uiBattleMap) return;
  const BusrunController& run = *shownBusrun;
  // The bound is the same as in OnBusDeparted, so progress is set only for routes that were given
  // a path there.
  for (int route = 0; route < MappedRouteCount(run, *battle->stageSettings); ++route) {
    if (route == run.ViewedRouteIndex()) {
      uiBattleMap->SetBusrunMainProgressRate(run.Progress(route), run.PassengerCount(route));
    } else {
      uiBattleMap->SetBusrunSubProgressRate(route, run.Progress(route), run.PassengerCount(route));
    }
  }
}

void Cockpit::OnBusLeft() {
  SetRidingBus(false);
  Show(false, UI::DisableFlag::BattleState, uiBattleGreeting);
  if (uiBattleLanding) uiBattleLanding->StartAnimationAndHide();
  // From here on ShowBusProgress returns early and no longer reads the controller.
  shownBusrun = nullptr;
  if (uiBattleHud) uiBattleHud->MakeRoomForMap(false);
  if (uiBattleMap) {
    // This undoes the large map and the drawn paths of OnBusDeparted, and is harmless if they were
    // never shown.
    uiBattleMap->SetState(UIBattleMap::State::Mini);
    uiBattleMap->SetVisibleBusrunPath(false);
  }
  // The exchange returns false only the first time, so the start call is created once per cockpit
  // even if OnBusLeft runs again.
  if (!std::exchange(isCreatedGameStartUI, true)) {
    UIManager::I()->AddAsync(UI::Canvas::Battle, "UI/Battle/UIBattleGameCall Start", this).Ignore();
  }
}

}  // namespace Qel
