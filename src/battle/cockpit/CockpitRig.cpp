// The camera rig: the look point, and the virtual cameras that follow it.

#include "battle/cockpit/Cockpit.h"
#include "battle/cockpit/PlayerConditionCameraEffectController.h"
#include "battle/pad/DashDamageEffectController.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/PlayerShared.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/render/Camera.h"
#include "engine/rig/FollowTransform.h"
#include "engine/scene/Search.h"
#include "render/cameras/VirtualCameraController.h"
#include "shell/GameManager.h"
#include "shell/settings/CameraSettings.h"

namespace Qel {
namespace {

constexpr float UnsmoothedSecondsAfterWarp = 2;

// Sets both the position and the aim of the camera to one target. A name without a camera is
// skipped, so callers may pass names from a character's settings unchecked.
void Track(std::string_view cameraName, Ref<SceneObject> target) {
  if (const Ref<VirtualCamera> camera = GameManager::I()->VirtualCameraNamed(cameraName)) {
    camera->follow = camera->lookAt = target;
  }
}

void SetPriority(std::string_view cameraName, int priority) {
  if (const Ref<VirtualCamera> camera = GameManager::I()->VirtualCameraNamed(cameraName)) camera->SetPriority(priority);
}

}  // namespace

// Gives the pitch as a share of its range. With limits of -40 and 60, a pitch of 10 gives (10 +
// 40) / 100 = 0.5.
float Cockpit::LookPointPitchRate() const {
  return InverseLerp(lookPointPitchMin, lookPointPitchMax, lookPointEulerAngles.x);
}

const CameraInfo& Cockpit::CurrentCameraInfo() const {
  const CameraSettings& settings = CameraSettings::Current();
  const CameraInfo* active = settings.GetCamera(GameManager::I()->cameraBrain->ActiveCamera());
  // The active camera may have no entry of its own, and the first entry then stands in. The
  // settings therefore need at least one camera.
  return active ? *active : settings.cameras.at(0);
}

void Cockpit::SetLookPointPitch(float pitch) {
  lookPointEulerAngles.x = std::clamp(pitch, lookPointPitchMin, lookPointPitchMax);
}

void Cockpit::Warp(const Vec3& position) { Warp(position, lookPoint->Rotation()); }

void Cockpit::Warp(const Vec3& position, const Quat& rotation) {
  // Smoothing is suspended before the look point moves, so that the cameras jump with it instead
  // of gliding across the map.
  ForEachEnabled<VirtualCameraController>(
      [](VirtualCameraController& controller) { controller.SuspendSmoothing(UnsmoothedSecondsAfterWarp); });
  lookPoint->SetPose(position, rotation);
  const Vec3 angles = ToEuler(rotation);
  // The pitch is made a signed angle, since the limits are compared with it as a plain number: 350
  // becomes -10. The yaw is kept as it comes.
  lookPointEulerAngles = {DeltaAngle(0, angles.x), angles.y};
  // A turn that was still under way would otherwise pull the view away from the new rotation.
  ClearYawTargets();
}

// Points the rig at targetPlayer, which must be set. A later Track call replaces an earlier one
// for the same camera, so the fixed names below win over an action that uses the same name.
void Cockpit::TrackTargetPlayer() {
  const ActionSettings& settings = *targetPlayer->actionSettings;
  for (const ActionSettings::Action& action : settings.actions) Track(action.camera, lookPoint);
  for (const ActionSettings::Action& action : settings.ownActions) Track(action.camera, lookPoint);
  Track("Idle", lookPoint);
  Track("Transition", lookPoint);
  // This camera follows the player's own object instead of the look point, so turning the look
  // point does not move its target.
  Track("Emotion", targetPlayer->object);
  Track("Aiming", lookPointAim);
  ForEachEnabled<VirtualCameraController>([&settings](VirtualCameraController& controller) {
    controller.SetCharacterTypeAdjustType(settings.character.cameraAdjustTypeName);
  });
  // The crouch listener reports changes, so the present state is applied here. For a standing
  // player this also takes off the adjustment that a crouching predecessor left behind.
  OnPlayerCrouch(targetPlayer->flag.isCrouch.Value());

  lookPointFollowTransform->target = targetPlayer->object;
  lookPointFollowTransform->positionOffset = settings.character.lookPointOffset;
  playerConditionCameraEffectController = camera->object->GetInChildren<PlayerConditionCameraEffectController>();
  if (playerConditionCameraEffectController) playerConditionCameraEffectController->player = targetPlayer;
  if (uiBattleVirtualPad) {
    // Inactive objects are searched too, because the warning may be switched off at the moment the
    // player changes.
    const auto warning = uiBattleVirtualPad->object->GetInChildren<DashDamageEffectController>(Inactive::Include);
    if (warning) warning->player = targetPlayer;
  }
}

void Cockpit::SetupPlayerVirtualCameraSettings(bool isSyncCamera) {
  const auto apply = [isSyncCamera](std::string_view name, const ActionSettings::StateCamera& own) {
    const Ref<VirtualCameraController> controller = VirtualCameraController::Named(name);
    if (!controller) return;
    // Without synchronising, or without an override of the character's own, the setting is
    // emptied. This also clears what an earlier call has put there.
    controller->overrideCameraSettings =
        isSyncCamera && own.isOverrideCamera ? std::optional(own.camera) : std::nullopt;
  };
  const ActionSettings& settings = *targetPlayer->actionSettings;
  apply("Aiming", settings.aim);
  apply("GangActionCharging", settings.gangActionCharging);
  apply("GangAction", settings.gangAction);
  apply("Emotion", settings.emotion);
}

// Lowers the cameras of the actions and the two fixed ones, then raises the named one. The order
// matters, because that camera may be among those just lowered.
void Cockpit::RaiseCamera(std::string_view name) const {
  for (const ActionSettings::Action& action : targetPlayer->actionSettings->actions) SetPriority(action.camera, 0);
  for (const ActionSettings::Action& action : targetPlayer->actionSettings->ownActions) SetPriority(action.camera, 0);
  SetPriority("Idle", 0);
  SetPriority("Transition", 0);
  SetPriority(name, 1);
}

// Serves as the listener for the crouch flag and is also called by TrackTargetPlayer. It reaches
// the controllers that are enabled at the time of the call.
void Cockpit::OnPlayerCrouch(bool isCrouching) {
  ForEachEnabled<VirtualCameraController>([isCrouching](VirtualCameraController& controller) {
    isCrouching ? controller.AddCharacterStateAdjustType("CROUCH")
                : controller.RemoveCharacterStateAdjustType("CROUCH");
  });
}

}  // namespace Qel
