// Binding the local player, and following its states with the cameras and the views.

#include "actor/Actor.h"
#include "battle/ai/PlayerIntelligencePadControl.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/hud/deck/UIBattleDeck.h"
#include "battle/hud/match/UIBattleMap.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/render/Camera.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

using State = PlayerStateId;

// Binds the cockpit to the local player and turns each change of the player's state into cameras,
// chat and visible views. ChangePlayer registers the target, sets up the cameras and HUD, then
// runs the state handler once by hand. OnChangedPlayerState always refreshes camera and chat, and
// handles the rest only on a real change. Camera names come from the setting of the current
// action, so ShowCameraOfState needs a bound targetPlayer.
constexpr std::string_view FirstPersonCamera = "FirstPerson";

// This relies on the order of the enum: a state inserted between Walk and Dodge would count as
// moving too.
bool IsMoving(State state) { return (state >= State::Walk && state <= State::Dodge) || state == State::GangAction; }

}  // namespace

void CockpitBattle::ChangePlayer(Ref<PlayerShared> target, Ref<PlayerClient> replica, bool isResetCamera) {
  playerChangeTime = battle->Time();
  playerClient = replica;
  target->cockpit = this;
  localPlayer->intelligencePadControl = MakeOwn<PlayerIntelligencePadControl>(*localPlayer);
  RegisterPlayer(target);

  SetupPlayerVirtualCameraSettings(true);
  if (isResetCamera) Warp(target->object->Position(), target->object->Rotation());
  BindHud();
  // Passing the same state twice sets the camera and chat but stops before the effects of a
  // transition, such as the death sequence.
  OnChangedPlayerState(target->GetState(), target->GetState());
  localPlayer->OnChangeCockpitTargetPlayer();
}

void CockpitBattle::OnChangedPlayerState(State state, State previous) {
  ShowCameraOfState(state, previous);
  ShowChatOfState(state);
  if (state == previous) return;

  if (state == State::Aim) {
    lookPointAim->SetLocalRotation({});
    const Ref<VirtualCamera> firstPerson = GameManager::I()->VirtualCameraNamed(FirstPersonCamera);
    // The noise is set on entry into Aim, and stays off while the gyro is steering.
    if (firstPerson && firstPerson->noise) firstPerson->noise->enabled = !IsGyroControlling();
  }
  if (state == State::Dodge && uiBattleHud) lockonDodgeTarget = uiBattleHud->ChooseFirstTarget();
  Show(state != State::Emotion, UI::DisableFlag::Emotion, uiBattleDeck);
  if (state == State::GangSkill) PlayGangSkillEvent();
  // Both entering and leaving must pass this test: Idle to GangSkill sends false, GangSkill to
  // Idle sends true, and Walk to Dash leaves the area alone. The Dead test below works the same
  // way.
  if (state == State::GangSkill || previous == State::GangSkill) SetEnableControlArea(state != State::GangSkill);
  if (state == State::Dead || previous == State::Dead) SetEnableActions(state != State::Dead);
  if (state == State::Dead) PlayTargetPlayerDie().Ignore();
}

void CockpitBattle::ShowCameraOfState(State state, State previous) {
  const std::string& name = targetPlayer->CurrentActionSetting().camera;
  // If no virtual camera has that name, the raised camera and isFirstPerson stay as they were.
  if (GameManager::I()->VirtualCameraNamed(name)) {
    RaiseCamera(name);
    const bool wasFirstPerson = std::exchange(isFirstPerson, name == FirstPersonCamera);
    // The exchange above yields the old value, so the body and weapon are switched only when first
    // person begins or ends.
    if (wasFirstPerson != isFirstPerson) targetPlayer->actor->SetRendererEnable(!isFirstPerson, /*includeWeapon=*/true);
  }

  if (IsMoving(state)) ClearYawTargets();
  if (state != State::Idle) return;
  if (previous == State::Walk || previous == State::Dash) {
    // Stopping takes the camera's present yaw as the target, after movement has cleared the
    // earlier yaw targets.
    targetCameraYawWalkToIdle = ToEuler(camera->object->Rotation()).y;
  } else if (previous == State::Invisible || previous == State::TakeOff) {
    GameManager::I()->cameraBrain->Cut();
  }
}

void CockpitBattle::SetEnableActions(bool enable) const {
  if (uiBattleVirtualPad) uiBattleVirtualPad->SetEnableActionPad(enable, UI::DisableFlag::PlayerState);
  Show(enable, UI::DisableFlag::PlayerState, uiBattleDeck);
}

void CockpitBattle::SetEnableControlArea(bool enable) {
  SetVisible(enable, UI::DisableFlag::PlayerState);
  Show(enable, UI::DisableFlag::PlayerState, uiBattleMap);
  if (!uiBattleHud) return;
  uiBattleHud->SetEnableTeamSurvival(enable, UI::DisableFlag::PlayerState);
  uiBattleHud->SetEnableConfig(enable, UI::DisableFlag::PlayerState);
}

}  // namespace Qel
