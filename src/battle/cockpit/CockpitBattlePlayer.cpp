// Binding the local player, and following its states with the cameras and the views.

#include "actor/Actor.h"
#include "battle/ai/PlayerIntelligencePadControl.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/CameraEffect.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/cockpit/KnockOutSequence.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/hud/deck/UIBattleDeck.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "battle/weapons/Weapon.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/render/Camera.h"
#include "render/cameras/VirtualCameraController.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

using State = PlayerStateId;

constexpr std::string_view FirstPersonCamera = "FirstPerson";

bool IsMoving(State state) { return (state >= State::Walk && state <= State::Dodge) || state == State::GangAction; }

}  // namespace

void CockpitBattle::ChangePlayer(Ref<PlayerShared> target, Ref<PlayerClient> replica, bool isResetCamera) {
  playerChangeTime = battle->Time();
  UnregisterPlayer();
  playerClient = replica;
  targetPlayer = target;
  target->cockpit = this;
  localPlayer->intelligencePadControl = MakeOwn<PlayerIntelligencePadControl>(*localPlayer);

  TrackTargetPlayer();
  SetupPlayerVirtualCameraSettings(true);
  if (isResetCamera) Warp(target->object->Position(), target->object->Rotation());
  AttachGroundEffects();
  BindHud();

  target->onDamageFromEnemy.Add(this, &CockpitBattle::OnPlayerDamage);
  target->flag.isCrouch.ValueChanged.Add(this, &CockpitBattle::OnPlayerCrouch);
  target->status.currentWeaponIndex.ValueChanged.Add(this, &CockpitBattle::OnChangedPlayerWeapon);
  target->onStateChanged.Add(this, &CockpitBattle::OnChangedPlayerState);
  OnChangedPlayerWeapon();
  OnChangedPlayerState(target->GetState(), target->GetState());

  for (const Ref<PlayerClient>& player : battle->battleClient->players) {
    if (player) player->OnChangeCockpitTargetPlayer();
  }
  localPlayer->OnChangeCockpitTargetPlayer();
  outlineDisplayInfos.clear();
  isNeedUpdateOutlineNextUpdate = true;
}

void CockpitBattle::UnregisterPlayer() {
  if (!targetPlayer) return;
  targetPlayer->onDamageFromEnemy.Remove(this);
  targetPlayer->flag.isCrouch.ValueChanged.Remove(this);
  targetPlayer->status.currentWeaponIndex.ValueChanged.Remove(this);
  targetPlayer->status.gold.ValueChangedWithPrevious.Remove(this);
  targetPlayer->onStateChanged.Remove(this);
}

void CockpitBattle::OnChangedPlayerWeapon() {
  const Weapon* weapon = targetPlayer->status.CurrentWeapon();
  if (!weapon || !cameraEffect) return;
  const std::string& aimCamera = targetPlayer->actionSettings->GetActionByState(State::Aim).camera;
  cameraEffect->SetAttackEffect(weapon->Data().attackCameraEffect, VirtualCameraController::Named(aimCamera), this);
}

void CockpitBattle::OnPlayerDamage(PlayerShared& damaged, const AttackParam* attack) {
  ShowDamageDirection(damaged, attack);
  if (cameraEffect) cameraEffect->RequestDamage(attack ? attack->effectType : DamageEffectType::Default);
}

void CockpitBattle::OnChangedPlayerState(State state, State previous) {
  ShowCameraOfState(state, previous);
  ShowChatOfState(state);
  if (state == previous) return;

  if (state == State::Aim) {
    lookPointAim->SetLocalRotation({});
    const Ref<VirtualCamera> firstPerson = GameManager::I()->VirtualCameraNamed(FirstPersonCamera);
    if (firstPerson && firstPerson->noise) firstPerson->noise->enabled = !IsGyroControlling();
  }
  if (state == State::Dodge && uiBattleHud) lockonDodgeTarget = uiBattleHud->ChooseFirstTarget();
  if (uiBattleDeck) uiBattleDeck->SetEnable(state != State::Emotion, UI::DisableFlag::Emotion);
  if (state == State::GangSkill) PlayGangSkillEvent();
  if (state == State::GangSkill || previous == State::GangSkill) SetEnableControlArea(state != State::GangSkill);
  if (state == State::Dead || previous == State::Dead) SetEnableActions(state != State::Dead);
  if (state == State::Dead) KnockOutSequence::Play(battle).EndWith(battle.Get()).Ignore();
}

void CockpitBattle::ShowCameraOfState(State state, State previous) {
  const std::string& name = targetPlayer->CurrentActionSetting().camera;
  if (GameManager::I()->VirtualCameraNamed(name)) {
    RaiseCamera(name);
    const bool wasFirstPerson = std::exchange(isFirstPerson, name == FirstPersonCamera);
    if (wasFirstPerson != isFirstPerson) targetPlayer->actor->SetRendererEnable(!isFirstPerson, true);
  }

  if (IsMoving(state)) ClearYawTargets();
  if (state != State::Idle) return;
  if (previous == State::Walk || previous == State::Dash) {
    targetCameraYawWalkToIdle = ToEuler(camera->object->Rotation()).y;
  } else if (previous == State::Invisible || previous == State::TakeOff) {
    GameManager::I()->cameraBrain->Cut();
  }
}

void CockpitBattle::SetEnableActions(bool enable) const {
  if (uiBattleVirtualPad) uiBattleVirtualPad->SetEnableActionPad(enable, UI::DisableFlag::PlayerState);
  if (uiBattleDeck) uiBattleDeck->SetEnable(enable, UI::DisableFlag::PlayerState);
}

void CockpitBattle::SetEnableControlArea(bool enable) {
  SetVisible(enable, UI::DisableFlag::PlayerState);
  if (!uiBattleHud) return;
  uiBattleHud->SetEnableTeamSurvival(enable, UI::DisableFlag::PlayerState);
  uiBattleHud->SetEnableConfig(enable, UI::DisableFlag::PlayerState);
}

}  // namespace Qel
