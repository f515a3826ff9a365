// What a cockpit shows and plays in each phase of a team battle.

#include "audio/SoundManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/cockpit/PlayerConditionCameraEffectController.h"
#include "battle/hud/UIBattleAnnounce.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/hud/floats/UIFloatRoot.h"
#include "battle/hud/match/UIBattleCountDown.h"
#include "battle/hud/match/UIBattleGreeting.h"
#include "battle/hud/match/UIBattleLanding.h"
#include "battle/hud/match/UIBattleMap.h"
#include "battle/hud/match/UIBattleMatchingLobby.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "engine/scene/Template.h"
#include "render/postfx/ScreenTransitionEffect.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {

namespace {

void SetShown(const Ref<MatchView>& view, bool shown) {
  if (view) view->SetEnable(shown, UI::DisableFlag::BattleState);
}

}  // namespace

Task<> Cockpit::SetupMatchViews() {
  if (battle->regulation.rule == Battle::Rule::Tutorial) co_return;
  uiBattleMap = co_await RegisterView<UIBattleMap>("UI/Battle/UIBattleMap");
  uiBattleMap->battle = battle;
  battle->battleClient->mapPinChanged.Add(this, [this](std::optional<Vec3> pin) { uiBattleMap->SetMapPin(pin); });
  if (battle->regulation.rule != Battle::Rule::TeamSurvival) co_return;

  uiBattleMatchingLobby = co_await RegisterView<UIBattleMatchingLobby>("UI/Battle/UIBattleMatchingLobby");
  uiBattleGreeting = co_await RegisterView<UIBattleGreeting>("UI/Battle/UIBattleGreeting");
  uiBattleCountDown = co_await RegisterView<UIBattleCountDown>("UI/Battle/UIBattleCountDown");
  uiBattleMatchingLobby->battle = uiBattleGreeting->battle = uiBattleCountDown->battle = battle;
  if (IsAudience()) co_return;
  uiBattleLanding = co_await RegisterView<UIBattleLanding>("UI/Battle/UIBattleLanding");
  uiBattleLanding->battle = battle;
}

void Cockpit::ChangeBattleRule() {
  const Ref<StateBattleTeamSurvival> rule = battle->RuleAs<StateBattleTeamSurvival>();
  if (!rule || !uiBattleAnnounce) return;
  rule->timeOfRobberyPhase.ValueChanged.Remove(this);
  rule->timeOfRobberyPhase.ValueChanged.Add(this, [this, rule](const RangedFloat& time) {
    if (!IsEnabled() || !rule->IsPlaying() || rule->IsKingpinMode()) return;
    uiBattleAnnounce->ApplyTimeOfRobberyPhase(time.value);
    uiBattleAnnounce->ApplyLivingGangNum(rule->alivePlayerCount.Value().value);
  });
}

void Cockpit::FollowMatchProgress() {
  using Progress = TeamSurvivalProgress;
  const Ref<StateBattleTeamSurvival> rule = battle->RuleAs<StateBattleTeamSurvival>();
  if (!rule) return;
  const Progress progress = rule->TeamProgress();
  const Progress previous = std::exchange(shownMatchProgress, progress);
  if (progress == previous) return;

  SetShown(uiBattleMatchingLobby, progress == Progress::Greeting);
  SetShown(uiBattleCountDown, progress == Progress::PlayingRobberyPhase);
  SetShown(uiBattleMap, progress >= Progress::PlayingRobberyPhase);
  // The greeting stays during the bus ride.
  if (progress != Progress::PlayingRobberyPhase || !rule->busrunController) {
    SetShown(uiBattleGreeting, progress == Progress::StartEvent);
  }
  constexpr UI::DisableFlag Reason = UI::DisableFlag::BattleState;
  SetVisible(progress >= Progress::PlayingRobberyPhase, Reason);
  if (uiBattleVirtualPad && progress < Progress::StartEvent) uiBattleVirtualPad->SetEnableActionPad(true, Reason);
  if (uiFloatRoot && progress == Progress::Greeting) uiFloatRoot->SetEnable(true, Reason);
  if (uiBattleHud) {
    uiBattleHud->SetEnableTeamSurvival(progress >= Progress::PlayingRobberyPhase, Reason);
    uiBattleHud->SetEnableConfig(progress == Progress::Greeting || rule->IsPlaying(), Reason);
  }
  if (playerConditionCameraEffectController) {
    playerConditionCameraEffectController->SetEnable(progress == Progress::PlayingRobberyPhase,
                                                     UI::DisableFlag::Cockpit);
  }

  const BattleParamSettings::TeamBattle& times = BattleParams().teamBattle;
  const Ref<UITransitionFade> fade = UIManager::I()->uiTransitionFade;
  if (progress == Progress::GreetingAfter) {
    fade->Begin({.time = times.startFadeOutTime,
                 .colorType = UITransitionFade::ColorType::White,
                 .blocksRaycasts = false,
                 .loadingUIDelayTime = 8});
  } else if (previous == Progress::GreetingAfter) {
    fade->End(times.startFadeInTime);
  }
  if (progress == Progress::PlayingRobberyPhase && previous == Progress::StartEvent) PlayStageTransition();
  // A viewer who comes late misses the start event, but not its music.
  PlayStageSounds(progress >= Progress::StartEvent && previous < Progress::StartEvent);
}

void Cockpit::PlayStageTransition() const {
  if (!battle->stageSettings || !battle->stageSettings->screenEffectPrefab) return;
  Instantiate(battle->stageSettings->screenEffectPrefab)->Get<ScreenTransitionEffect>()->Play();
}

void Cockpit::PlayStageSounds(bool withMusic) const {
  const AssetRef<StageSettings>& stage = battle->stageSettings;
  SoundManager& sound = *SoundManager::I();
  if (withMusic && !sound.PlayBgmByCharacterAndDeliveryMode(0) && stage) sound.PlayBgm(stage->bgmLoop);
  if (stage && !sound.IsPlayingSe(stage->seAmbient)) sound.PlaySe(stage->seAmbient, true);
}

// --- The bus ride ---

void Cockpit::SetRidingBus(bool isRiding) {
  constexpr UI::DisableFlag Reason = UI::DisableFlag::Busrun;
  SetVisible(!isRiding, Reason);
  if (uiBattleHud) uiBattleHud->SetEnable(!isRiding, Reason);
  if (uiBattleAnnounce) uiBattleAnnounce->SetEnableAnnounce(UIBattleAnnounce::Type::LiveGang, !isRiding, Reason);
}

void Cockpit::OnBusDeparted(BusrunController& run) const {
  SetShown(uiBattleLanding, true);
  if (uiBattleMap) uiBattleMap->ShowBusrun(run);
}

void Cockpit::OnBusLeft() {
  SetRidingBus(false);
  SetShown(uiBattleGreeting, false);
  if (uiBattleLanding) uiBattleLanding->StartAnimationAndHide();
  if (uiBattleMap) uiBattleMap->HideBusrun();
  if (!std::exchange(isCreatedGameStartUI, true)) {
    UIManager::I()->AddAsync(UI::Canvas::Battle, "UI/Battle/UIBattleGameCall Start", this).Ignore();
  }
}

}  // namespace Qel
