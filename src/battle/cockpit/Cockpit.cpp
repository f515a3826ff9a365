/*
 * Connects a viewer's cockpit to its battle and lets go of it again. It borrows the main camera,
 * the look points and the rule, and in each frame it updates the floating widgets and the position
 * that the sound follows. A change of the rule's progress arrives at one handler, which reads the
 * present state from the rule itself, so it can also be called without an event. Dispose clears
 * the enabled flag, and OnDestroy disposes only while that flag is still set. The ground effects
 * are left out of Dispose and go in Retire or OnDestroy.
 */
#include "battle/cockpit/Cockpit.h"

#include "audio/SoundManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/CameraEffect.h"
#include "battle/cockpit/PlayerConditionCameraEffectController.h"
#include "battle/hud/UIBattleAnnounce.h"
#include "battle/hud/deck/UIBattleDeck.h"
#include "battle/hud/floats/UIFloatRoot.h"
#include "battle/hud/floats/UIFloatWidgets.h"
#include "battle/hud/match/UIBattleFallingMoney.h"
#include "battle/hud/match/UIBattleMap.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/PlayerShared.h"
#include "battle/rules/StateBattleTrial.h"
#include "battle/rules/StateBattleTutorial.h"
#include "battle/session/StateBattle.h"
#include "engine/render/Camera.h"
#include "engine/rig/FollowTransform.h"
#include "render/indicators/FxFieldArea.h"
#include "render/indicators/FxTargetCircle.h"
#include "render/scene/SeeThrough.h"
#include "shell/GameManager.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {

void Cockpit::Attach(Ref<StateBattle> owner, Ref<Cockpit> previous) {
  battle = owner;
  camera = GameManager::I()->mainCamera;
  cameraEffect = camera->object->GetInChildren<CameraEffect>();
  seeThrough = camera->object->GetInChildren<SeeThrough>();
  lookPoint = battle->lookPoint;
  lookPointAim = battle->lookPointAim;
  lookPointFollowTransform = lookPoint->Get<FollowTransform>();
  // Only the reference is taken over, without RegisterPlayer. An audience cockpit that starts with
  // a knocked-out player therefore goes through the switch after a knock-out, not the random first
  // choice.
  if (previous) targetPlayer = previous->targetPlayer;
}

void Cockpit::FollowRuleProgress() {
  if (!battle->rule) return;
  // Taken off first, so that a second call does not leave the handler registered twice.
  battle->rule->progressChanged.Remove(this);
  battle->rule->progressChanged.Add(this, &Cockpit::OnRuleProgressChanged);
  OnRuleProgressChanged();
}

void Cockpit::OnRuleProgressChanged() {
  const Ref<StateBattleTrial> trial = battle->RuleAs<StateBattleTrial>();
  if (trial && trial->progress.Value() == TrialProgress::Playing) OnChangedTrialProgress();
  const Ref<StateBattleTutorial> tutorial = battle->RuleAs<StateBattleTutorial>();
  if (tutorial && tutorial->progress.Value() == TutorialProgress::Playing) OnChangedTrialProgress();
  FollowMatchProgress();
}

void Cockpit::OnChangedTrialProgress() {
  SetVisible(true, UI::DisableFlag::BattleState);
  // SetVisible leaves the map out, so it needs a call of its own.
  Show(true, UI::DisableFlag::BattleState, uiBattleMap);
  PlayAmbientSound();
}

void Cockpit::Dispose() {
  SetEnabled(false);
  if (battle && battle->rule) battle->rule->progressChanged.Remove(this);
  if (battle && battle->battleClient) battle->battleClient->playerHurt.Remove(this);
  // The list is emptied before the loop, so a second Dispose finds no view to dispose again.
  for (const Ref<IUIBattle>& view : std::exchange(disposableViews, {})) {
    if (view) view->Dispose();
  }
  if (uiBattleVirtualPad) uiBattleVirtualPad->RemoveListeners(this);
  UnregisterPlayer();
  if (cameraEffect) cameraEffect->ClearReferences();
  if (playerConditionCameraEffectController) playerConditionCameraEffectController->player = nullptr;
  if (SoundManager::I()) SoundManager::I()->targetPosition.reset();
}

void Cockpit::LeaveOnlyTheCamera() const {
  if (uiBattleVirtualPad) uiBattleVirtualPad->SetEnableActionPad(false, UI::DisableFlag::BattleState);
  for (SceneObject& view : UIManager::Place(UI::Canvas::Battle).parent->Children()) {
    // The pad lies somewhere below one of these children. That child stays active, since hiding it
    // would take the camera pad away too. Without a pad, all the children are hidden.
    if (!uiBattleVirtualPad || !uiBattleVirtualPad->object->IsBelow(view)) view.SetActive(false);
  }
}

void Cockpit::Retire() {
  // Goes first, because it still calls into the views that the next lines take away.
  Dispose();
  UIManager::I()->Remove(this);
  UIManager::I()->Unregister(this);
  DestroyGroundEffects();
}

void Cockpit::EndSeeThrough() const {
  if (seeThrough) seeThrough->subject = nullptr;
}

void Cockpit::OnDestroy() {
  if (IsEnabled()) Dispose();
  DestroyGroundEffects();
}

void Cockpit::DestroyGroundEffects() const {
  if (fxActionTargetCircle) Destroy(fxActionTargetCircle->object);
  if (fxFieldArea) Destroy(fxFieldArea->object);
}

void Cockpit::FrameStep() {
  // Until somebody is viewed, the widgets stand still and the sound position is left alone.
  if (!targetPlayer) return;
  for (const Ref<UIFloatWidget>& widget : floatWidgets) {
    if (widget) widget->UpdateMethod(*this);
  }
  ShowBusProgress();
  SoundManager::I()->targetPosition = targetPlayer->GetOwnerPosition();
}

bool Cockpit::IsBattleResultStarted() const { return battle && battle->IsResultStarted(); }

void Cockpit::SetVisible(bool visible, UI::DisableFlag reason) {
  if (uiBattleVirtualPad) uiBattleVirtualPad->SetEnableActionPad(visible, reason);
  Show(visible, reason, uiBattleDeck, uiFloatRoot, uiBattleFallingMoney);
}

void Cockpit::OnStartTeamSurvivalKingpinPlayer(int seconds) {
  if (uiBattleAnnounce) {
    uiBattleAnnounce->Play(UIBattleAnnounce::Type::LiveGang, UIBattleAnnounce::Attr::None,
                           TextOf(TextUIBattle::ANNOUNCE_NO_RIVALS, seconds));
  }
  // Nobody waits for this view: it loads in the background while the sound below starts at once.
  UIManager::I()->AddAsync(UI::Canvas::Battle, "UI/Battle/UIBattleKingpin", this).Ignore();
  SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_kingpin");
}

}  // namespace Qel
