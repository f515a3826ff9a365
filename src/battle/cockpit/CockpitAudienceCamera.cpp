// The spectator's three cameras: two that the viewer turns, and one that looks as the viewed player does.

#include "battle/cockpit/CockpitAudience.h"
#include "battle/hud/audience/UIBattleAudience.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/PlayerShared.h"
#include "core/helpers/FrameBlend.h"
#include "engine/scene/Search.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/Texts.h"
#include "render/cameras/VirtualCameraController.h"
#include "shell/GameManager.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/CameraSettings.h"
#include "shell/settings/InputSettings.h"

namespace Qel {
namespace {

// Sync has to stay the last mode of the enum, because the count is taken from it.
constexpr int CameraModeCount = static_cast<int>(AudienceCameraMode::Sync) + 1;

Config::Camera& ViewerCameraSettings() { return AccountManager::I()->config.camera; }
bool IsSyncCamera() { return ViewerCameraSettings().audienceCameraMode == AudienceCameraMode::Sync; }

}  // namespace

// The mode lives in the viewer's own config, so the step is written through the reference and
// saved before ChangeCameraMode reads it back. The remainder leads from Sync, the last mode, to 0
// again.
void CockpitAudience::NextCameraMode() {
  if (!targetPlayer) return;
  AudienceCameraMode& mode = ViewerCameraSettings().audienceCameraMode;
  mode = static_cast<AudienceCameraMode>((static_cast<int>(mode) + 1) % CameraModeCount);
  AccountManager::I()->Save();
  ChangeCameraMode();
}

// Needs a target player, which NextCameraMode checks before it calls.
void CockpitAudience::ChangeCameraMode() {
  const AudienceCameraMode mode = ViewerCameraSettings().audienceCameraMode;
  const std::string framing =
      mode == AudienceCameraMode::Wide ? "AUDIENCE" : targetPlayer->CharacterSettings().cameraAdjustTypeName;
  ForEachEnabled<VirtualCameraController>(
      [&framing](VirtualCameraController& controller) { controller.SetCharacterTypeAdjustType(framing); });
  SetupPlayerVirtualCameraSettings(IsSyncCamera());
  // Idle is the base for the modes that the viewer turns. In Sync mode the next call replaces it
  // with the camera of the player's current action, and passing the same state twice keeps it from
  // starting the gang skill's event again.
  RaiseCamera("Idle");
  OnChangedPlayerState(targetPlayer->GetState(), targetPlayer->GetState());
  if (IsSyncCamera()) {
    // Jumps to the player's angles at once. Otherwise SteerCamera would swing the view there over
    // several frames.
    lookPointEulerAngles = SyncedLookAngles();
    lookPoint->SetLocalRotation(FromEuler({lookPointEulerAngles, 0}));
  }
  uiBattleAudience->textCameraMode->SetText(std::to_string(static_cast<int>(mode) + 1));
}

void CockpitAudience::TurnCamera(Vec2 degrees) {
  // In Sync mode SteerCamera draws the angles to the viewed player's, so a turn by the viewer
  // would only be pulled back.
  if (IsSyncCamera()) return;
  SetLookPointPitch(lookPointEulerAngles.x + degrees.x);
  lookPointEulerAngles.y = Repeat(lookPointEulerAngles.y + degrees.y, 360);
}

void CockpitAudience::OnInputCameraPadDelta(Vec2 delta) {
  const Config::Camera& settings = ViewerCameraSettings();
  // The added 0.5 keeps the lowest level from stopping the turn: level 0 gives half the base
  // speed, and level 0.5 gives all of it.
  const Vec2 turn =
      delta * InputSettings::Current().virtualPad.touchRotationSpeed * (0.5f + settings.rotationSensitivityLevelV1);
  TurnCamera({settings.isAimInverseRotationPitch ? -turn.y : turn.y, settings.isInverseRotationYaw ? turn.x : -turn.x});
}

void CockpitAudience::OnInputGyroDelta(Vec2 rate) {
  const float speed = InputSettings::Current().GyroDeltaSensitivitySpeed(AccountManager::I()->config);
  // The factor 60 counts the frame in sixtieths of a second, so a frame of 1/30 s weighs 2.
  TurnCamera(-rate * speed * Time::UnscaledDelta() * 60.0f);
}

void CockpitAudience::OnChangedPlayerState(PlayerStateId state, PlayerStateId previous) {
  if (!IsSyncCamera()) return;
  // The first-person camera would stand inside a body that stays visible for a spectator.
  const std::string& name = targetPlayer->CurrentActionSetting().camera;
  if (GameManager::I()->VirtualCameraNamed(name)) RaiseCamera(name == "FirstPerson" ? "Aiming" : name);
  if (state == PlayerStateId::GangSkill && previous != state) PlayGangSkillEvent();
}

Vec2 CockpitAudience::SyncedLookAngles() const {
  // While no look angles are synced, the view is level and takes the yaw of the player's body.
  const Vec2 angles =
      targetPlayer->syncLookPointEulerAngles.value_or(Vec2(0, ToEuler(targetPlayer->GetOwnerRotation()).y));
  // A signed pitch, so that 350 becomes -10.
  return {DeltaAngle(0, angles.x), angles.y};
}

void CockpitAudience::SteerCamera() {
  const CameraSettings::LookPoint& tuning = CameraSettings::Current().lookPoint;
  Vec2& angles = lookPointEulerAngles;
  const PlayerStateId state = targetPlayer->GetState();
  const bool isAiming = state == PlayerStateId::Aim || state == PlayerStateId::GangActionCharging;
  if (IsSyncCamera()) {
    const Vec2 wanted = SyncedLookAngles();
    const float share = FrameBlend(tuning.audienceSyncCameraRotationInterpolation);
    angles = {LerpAngle(angles.x, wanted.x, share), LerpAngle(angles.y, wanted.y, share)};
  } else if (ViewerCameraSettings().isAutoResetPitchExceptAiming && !isAiming &&
             !uiBattleVirtualPad->IsPressCameraPad()) {
    angles.x = LerpAngle(angles.x, 0, FrameBlend(tuning.autoResetPitchInterpolation));
  }
  // The look point trails the angles by a second blend, on top of the one that moved the angles
  // above.
  const float share = FrameBlend(CurrentCameraInfo().rotationInterpolation);
  lookPoint->SetLocalRotation(Lerp(lookPoint->LocalRotation(), FromEuler({angles, 0}), share));
}

}  // namespace Qel
