// Turning the look point: by the player's finger, with the player's moves, and towards what the auto-aim holds.

#include "battle/cockpit/CockpitBattle.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/states/PlayerStates.h"
#include "core/game/Layers.h"
#include "core/helpers/FrameBlend.h"
#include "core/helpers/Vectors.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/CameraSettings.h"
#include "shell/settings/InputSettings.h"

namespace Qel {
namespace {

using State = PlayerStateId;

const Config& PlayerSettings() { return AccountManager::I()->config; }
const CameraSettings::LookPoint& LookTuning() { return CameraSettings::Current().lookPoint; }

// This frame's turn from one yaw towards another, at so many degrees a second.
float TurnTowards(float from, float to, float speed) {
  // Takes the short way round and can't overshoot, since the step is limited to the difference
  // itself. From 350 to 10 at 300 degrees a second, a frame of 1/60 s gives 5 of the 20 degrees.
  return MoveTowards(0, DeltaAngle(from, to), speed * Time::Delta());
}

// The reticle's ray passes the player's shoulder, so no turn brings it onto what stands right beside the player. For
// such a target the camera is pulled to a point further out, or it would spin.
Vec3 PullPoint(const PlayerShared& player, const AimTarget& target) {
  constexpr float MinDistance = 2.2f;
  const Vec3 point = target.GetShownAimTargetPosition();
  const Vec3 level = ProjectOnPlane(point - player.object->Position(), Axis::Up);
  // Only the level distance is stretched, and the height stays. A target 0.7 away is moved out by
  // 1.5 to 2.2, and one beyond 2.2 isn't moved.
  return point + Normalized(level) * std::max(MinDistance - glm::length(level), 0.0f);
}

}  // namespace

// False without a target player, so OnInputGyroDelta can rely on it before it uses the player.
bool CockpitBattle::IsAimingCamera() const {
  return targetPlayer &&
         (targetPlayer->GetState() == State::Aim || targetPlayer->GetState() == State::GangActionCharging);
}

bool CockpitBattle::IsGyroControlling() const { return PlayerSettings().input.isUseGyro && IsAimingCamera(); }

void CockpitBattle::OnInputCameraPadDelta(Vec2 delta) {
  // A dash turns the camera by FollowTurn, so the finger has no say in it, nor during a gang
  // skill.
  if (!targetPlayer || targetPlayer->GetState() == State::Dash || targetPlayer->GetState() == State::GangSkill) return;
  const Config::Camera& settings = PlayerSettings().camera;
  const bool isAiming = IsAimingCamera();
  const Vec2 turn = delta * InputSettings::Current().TouchRotationSpeed(PlayerSettings()) *
                    (isAiming ? targetPlayer->AimingCameraSpeedRate() : 1);

  // Outside aiming the finger changes the pitch only if the settings allow it. One inversion
  // setting serves the pitch in both cases, while the yaw has one for each.
  if (isAiming || settings.isAllowPitch) {
    SetLookPointPitch(lookPointEulerAngles.x + (settings.isAimInverseRotationPitch ? -turn.y : turn.y));
  }
  const bool isYawInverted = isAiming ? settings.isAimInverseRotationYaw : settings.isInverseRotationYaw;
  lookPointEulerAngles.y += isYawInverted ? turn.x : -turn.x;
  // The player's own turn ends the automatic ones. With a yaw target left standing, SteerCamera
  // would pull the view back in the next frame.
  ClearYawTargets();
}

void CockpitBattle::OnInputGyroDelta(Vec2 rate) {
  if (!IsAimingCamera()) return;
  const Vec2 turn = rate * InputSettings::Current().GyroDeltaSensitivitySpeed(PlayerSettings()) *
                    targetPlayer->AimingGyroSpeedRate() * Time::UnscaledDelta() * 60.0f;
  SetLookPointPitch(lookPointEulerAngles.x - turn.x);
  lookPointEulerAngles.y -= turn.y;
  ClearYawTargets();
}

// Needs a target player, which FrameStep checks. The automatic turns first change the wanted
// angles, one on top of the other, and only the last step moves the look point towards them. The
// auto-aim comes last, so that it works on the angles the other turns have left.
void CockpitBattle::SteerCamera() {
  const CameraInfo& info = CurrentCameraInfo();
  float interpolation = IsGyroControlling() ? info.rotationInterpolationByGyro : info.rotationInterpolation;
  float& pitch = lookPointEulerAngles.x;
  float& yaw = lookPointEulerAngles.y;

  yaw += IsFollowingPlayer() ? FollowTurn() : LockOnTurn();
  if (PlayerSettings().camera.isAutoResetPitchExceptAiming && !IsAimingCamera() && !IsCameraPadPressed()) {
    pitch = LerpAngle(pitch, 0, FrameBlend(LookTuning().autoResetPitchInterpolation));
  }
  // NaN means that no yaw is wanted. It must not reach the sum, because a NaN in the yaw would
  // stay there in every later frame.
  if (!std::isnan(targetCameraYawWalkToIdle)) {
    yaw += TurnTowards(yaw, targetCameraYawWalkToIdle, LookTuning().walkToIdleRotationSpeed);
  }
  if (!std::isnan(targetCameraYaw)) {
    yaw = LerpAngle(yaw, targetCameraYaw, FrameBlend(LookTuning().lookActionTargetRotationInterpolation));
  }
  // Narrower than IsAimingCamera: charging a gang action gets no pull.
  if (targetPlayer->GetState() == State::Aim) {
    ClearYawTargets();
    autoAimInterpolation = PullToAutoAimTarget();
    // The look point must keep up with the pull, or a slow camera setting would hold the reticle
    // behind the angles.
    interpolation = std::max(interpolation, autoAimInterpolation);
  }
  yaw = Repeat(yaw, 360);

  // Works for one frame and resets itself. With 1 the look point goes the whole way at once, as a
  // cut needs.
  if (std::exchange(isDisableInterpolationOnNextUpdate, false)) interpolation = 1;
  finalLookPointRotationInterpolation = interpolation;
  lookPoint->SetLocalRotation(Lerp(lookPoint->LocalRotation(), FromEuler({pitch, yaw, 0}), FrameBlend(interpolation)));
}

// Moves the wanted angles towards the target and returns the strength, which SteerCamera uses for
// the look point too. Without a target or a view it returns 0 and changes nothing.
float CockpitBattle::PullToAutoAimTarget() {
  const std::optional<AimView> view = autoAimTarget ? uiBattleHud->View() : std::nullopt;
  if (!view) return 0;
  const InputSettings::Reticle& tuning = InputSettings::Current().reticle;
  const Vec3 position = PullPoint(*targetPlayer, *autoAimTarget);
  const float uiDistance = glm::length(view->OffsetOf(position));
  // Close to the reticle the camera is left alone, so that it doesn't cling to each small move of
  // the target.
  if (uiDistance <= tuning.autoAimLoosenessRadius) return 0;

  const Vec3 way = position - camera->object->Position();
  const float distance = glm::length(way);
  // The primary target has a curve of its own over a fixed radius. For others the radius depends
  // on the distance, and the pull is scaled by distance and changed again while the player turns
  // the camera.
  const float pull =
      uiBattleHud->GetAutoAim().IsHoldingPrimary()
          ? tuning.firstAutoAimCameraInterpolation.Evaluate(uiDistance / tuning.firstAutoAimOutsideExitRadius)
          : tuning.autoAimCameraInterpolation.Evaluate(uiDistance / tuning.GetAutoAimExitRadius(distance)) *
                tuning.autoAimCameraInterpolationRateByTargetDistance.Evaluate(distance) *
                (uiBattleHud->IsCameraControlling() ? tuning.autoAimRateWhileCameraControl : 1);

  // The look point is to turn as far as the reticle's ray must, whatever the rig between them.
  const float rise = std::clamp(Normalized(way).y, tuning.autoAimCameraYVectorMin, tuning.autoAimCameraYVectorMax);
  const Vec3 present = ToEuler(lookPoint->LocalRotation());
  // A positive pitch looks down, so a higher target lowers it. If the ray is level and the way
  // rises by 0.5, the arcsine gives 30 degrees and the pitch drops by 30.
  const float wantedPitch = present.x - Degrees(std::asin(rise) - std::asin(view->ray.direction.y));
  const float wantedYaw = present.y + DeltaAngle(YawOf(view->ray.direction), YawOf(way));
  SetLookPointPitch(LerpAngle(lookPointEulerAngles.x, wantedPitch, FrameBlend(pull)));
  lookPointEulerAngles.y = LerpAngle(lookPointEulerAngles.y, wantedYaw, FrameBlend(pull));
  return pull;
}

bool CockpitBattle::IsCameraPadPressed() const { return uiBattleVirtualPad && uiBattleVirtualPad->IsPressCameraPad(); }

bool CockpitBattle::IsFollowingPlayer() const {
  switch (targetPlayer->GetState()) {
    // Walking turns the camera only if the player chose it, and a finger on the pad suspends it. A
    // dash always turns it.
    case State::Walk: return PlayerSettings().camera.isFollowRotationPlayer && !IsCameraPadPressed();
    case State::Dash: return true;
    case State::GangSkill:
    case State::GangAction: return targetPlayer->CurrentState()->IsFollowPlayer();
    default: return false;
  }
}

float CockpitBattle::FollowTurn() const {
  const InputSettings::VirtualPad& tuning = InputSettings::Current().virtualPad;
  const KeyInput& key = targetPlayer->localCurrentKey;
  const float yaw = lookPointEulerAngles.y;
  const float side = key.screenDirection.x;
  if (key.isInputDash) {
    // Only the sideways part of the push counts, so a dash straight ahead and one to the side can
    // turn at different rates.
    const float rate = tuning.dashInputHorizontalToRotationRate.Evaluate(std::abs(side * key.screenDistance));
    return TurnTowards(yaw, targetPlayer->States().dash.moveDirectionYaw, rate * LookTuning().dashRotationSpeed);
  }

  const float angle = DirectionAngle(key.screenDirection);
  if (key.isWalkSideward) {
    const float speed =
        tuning.walkSidewardInputDegreeToRotationRate.Evaluate(angle) * LookTuning().walkingSidewardRotationSpeed;
    const float turn = TurnTowards(yaw, YawOf(targetPlayer->GetOwnerRotation() * Axis::Forward), speed);
    // Drops a turn that goes against the stick: with the stick to the left, a turn of +3 becomes
    // 0.
    return turn * side > 0 ? turn : 0;
  }
  if (!key.isWalkBackward) return 0;
  const float speed =
      tuning.walkBackwardInputDegreeToRotationRate.Evaluate(angle) * LookTuning().walkingBackwardRotationSpeed;
  // Walking backward has no yaw to reach, so the camera turns on at this speed while the stick is
  // held. To the left at 90 degrees a second, a frame of 1/60 s gives -1.5.
  return (side < 0 ? -speed : speed) * Time::Delta();
}

float CockpitBattle::LockOnTurn() const {
  const auto turnTo = [this](const Ref<AimTarget>& target, float speed) {
    if (!target) return 0.0f;
    // The yaw is measured from the look point, not from the player's body, because the look point
    // is what turns.
    return TurnTowards(lookPointEulerAngles.y, YawOf(target->GetOwnerPosition() - lookPoint->Position()), speed);
  };
  switch (targetPlayer->GetState()) {
    case State::MeleeAttack:
      return turnTo(targetPlayer->States().aim.meleeAttackTarget, LookTuning().lockonMeleeAttackRotationSpeed);
    case State::Dodge: return turnTo(lockonDodgeTarget, LookTuning().lockonDodgeRotationSpeed);
    default: return 0;
  }
}

Ray CockpitBattle::GetCameraRay() const { return camera->ScreenToRay(Vec2(camera->PixelSize()) * 0.5f); }

std::optional<Vec3> CockpitBattle::CameraGroundHit(float distance) const {
  const QueryFilter ground(LayerMask::Of(Game::LayerDefault, Game::LayerCharacterObstacle), Side::Client);
  const RaycastHit hit = Physics::Raycast(GetCameraRay(), distance, ground);
  return hit ? std::optional(hit.point) : std::nullopt;
}

float CockpitBattle::GetCameraGroundDistance(float baseHeight, float maxDistance) const {
  const Ray ray = GetCameraRay();
  // A level or rising ray never comes down. Leaving here also keeps the division below from
  // meeting 0.
  if (ray.direction.y >= 0) return maxDistance;
  const float run = glm::length(Vec2(ray.direction.x, ray.direction.z));
  // The height above the base divided by the fall of the ray, times its level run. From 3 above,
  // with a fall of 0.6 and a run of 0.8, that is 3 * 0.8 / 0.6 = 4.
  return std::min((ray.origin.y - baseHeight) * run / -ray.direction.y, maxDistance);
}

float CockpitBattle::GetCameraAngle() const { return ToEuler(camera->object->Rotation()).x; }

float CockpitBattle::GetCameraAngleRate(float minAngle) const {
  // The signed angle makes 350 into -10, so looking up counts as level. With a greatest pitch of
  // 60 and a `minAngle` of 20, a pitch of 20 gives 0.5, and 40 or more gives 0.
  return 1 - InverseLerp(0, lookPointPitchMax - minAngle, DeltaAngle(0, GetCameraAngle()));
}

}  // namespace Qel
