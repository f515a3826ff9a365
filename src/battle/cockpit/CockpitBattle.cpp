#include "battle/cockpit/CockpitBattle.h"

#include "battle/cockpit/CameraEffect.h"
#include "battle/cockpit/PlayerConditionCameraEffectController.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/hud/match/UIBattleMap.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/rules/StateBattleTrial.h"
#include "battle/rules/StateBattleTutorial.h"
#include "battle/session/StateBattle.h"
#include "render/indicators/FxFieldArea.h"
#include "render/indicators/FxTargetCircle.h"

namespace Qel {

Task<> CockpitBattle::Setup() {
  co_await SetupPad();
  uiBattleVirtualPad->SetEnableActionPad(false, UI::DisableFlag::BattleState);
  ListenToPad();
  co_await SetupHud();
  AddTopPlayerSign();
  co_await SetupDeck();
  co_await SetupNotices();
  co_await SetupGroundEffects();
  co_await SetupMatchViews();
  co_await SetupChat();
}

void CockpitBattle::Dispose() {
  Cockpit::Dispose();
  if (uiBattleVirtualPad) uiBattleVirtualPad->RemoveListeners(this);
  UnregisterPlayer();
  if (cameraEffect) cameraEffect->ClearReferences();
  if (playerConditionCameraEffectController) playerConditionCameraEffectController->player = nullptr;
}

int32_t CockpitBattle::LocalPlayerId() const { return localPlayer ? localPlayer->GetObjectId() : 0; }

void CockpitBattle::FrameStep() {
  Cockpit::FrameStep();
  if (!localPlayer || !targetPlayer) return;
  autoAimTarget = uiBattleHud ? uiBattleHud->GetAutoAim().Current() : nullptr;
  SteerCamera();
  UpdateGroundEffects();
  UpdateOutline();
}

void CockpitBattle::UpdateGroundEffects() const {
  if (fxActionTargetCircle && (IsAimingCamera() || targetPlayer->IsKnockOut())) {
    fxActionTargetCircle->object->SetActive(false);
  }
  if (fxFieldArea && !IsBattleResultStarted()) {
    const bool isCancelling = uiBattleVirtualPad && uiBattleVirtualPad->isInGangActionCancelArea;
    fxFieldArea->SetEnable(targetPlayer->CanSpendGangActionCost() && !isCancelling, UI::DisableFlag::Cockpit,
                           FxFieldArea::Category::GangAction);
  }
}

void CockpitBattle::OnRuleProgressChanged() {
  const Ref<StateBattleTrial> trial = battle->RuleAs<StateBattleTrial>();
  if (trial && trial->progress.Value() == TrialProgress::Playing) BeginPractice();
  const Ref<StateBattleTutorial> tutorial = battle->RuleAs<StateBattleTutorial>();
  if (tutorial && tutorial->progress.Value() == TutorialProgress::Playing) BeginPractice();
  FollowMatchProgress();
  ShowChatOfProgress();
}

void CockpitBattle::BeginPractice() {
  SetVisible(true, UI::DisableFlag::BattleState);
  if (uiBattleMap) uiBattleMap->SetEnable(true, UI::DisableFlag::BattleState);
  PlayStageSounds(false);
}

void CockpitBattle::OnStartTeamSurvivalKingpinPlayer(int seconds) {
  Cockpit::OnStartTeamSurvivalKingpinPlayer(seconds);
  if (localPlayer && !localPlayer->IsKnockOut()) localPlayer->CreateKingpinEffect();
}

}  // namespace Qel
