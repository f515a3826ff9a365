/*
 * Turns the local player's gathered touches into the key of one frame and runs the player's state
 * on it. Update completes the temporary key, CreateKey copies it, and the world direction and yaws
 * are then written to the copy. Directions come from the cockpit's camera, so they are left alone
 * when there is no cockpit.
 */
#include "battle/ai/PlayerIntelligencePadControl.h"

#include "battle/attack/AimTarget.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/states/PlayerStates.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/render/Camera.h"
#include "shell/GameManager.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/InputSettings.h"

namespace Qel {

void PlayerIntelligencePadControl::Update(float deltaTime) {
  if (!owner) return;
  CompleteGatheredKey(owner->localTempKey);
  CreateKey();

  KeyInput& key = owner->localCurrentKey;
  // Changed on the copy only, so the temporary key keeps what the pad has gathered.
  if (owner->IsKnockOut()) key.isInputDash = key.isInputGangAction = false;
  if (owner->cockpit) {
    // The turn goes first, so that actionRotationY below already includes the half turn in this
    // frame.
    if (key.trgTurn) TurnCameraRound();
    // In a dash the forward part is fixed and only the sideways drag steers. If the minimum were
    // 100, a sideways drag of 100 would bend the dash by 45 degrees.
    const Vec2 stick = key.isInputDash ? Vec2(key.screenDirection.x * key.screenDistance,
                                              InputSettings::Current().virtualPad.dashDragDistanceMin)
                                       : key.screenDirection;
    key.worldDirection = ToWorld(stick);
    key.targetRotationYaw = TargetYaw();
    key.actionRotationY = owner->cockpit->lookPointEulerAngles.y;
  }
  owner->UpdateStateIntel(deltaTime);
}

void PlayerIntelligencePadControl::CompleteGatheredKey(KeyInput& key) const {
  const Config::Input& settings = AccountManager::I()->config.input;
  key.boolAutoAttack = settings.isAutoAttack;
  key.boolAutoAttackAlways = settings.isAutoAttackAlways;

  const InputSettings::VirtualPad& tuning = InputSettings::Current().virtualPad;
  const float angle = DirectionAngle(key.screenDirection);
  key.isWalkBackward = angle >= tuning.walkBackwardInputDegree;
  // Backward takes precedence, so the two flags are never both set. With limits of, say, 60 and
  // 120 degrees, 90 is sideward and 150 only backward.
  key.isWalkSideward = angle >= tuning.walkSidewardInputDegree && !key.isWalkBackward;

  const bool beginsToAim = !key.isInputDash && !key.isInputGangAction && owner->CanAttack();
  // Aiming needs the right conditions only to begin. Once on, it lasts as long as the long touch,
  // because the previous value is read back from the temporary key.
  key.boolAiming = key.boolLongTouch && (key.boolAiming || beginsToAim);
  if (key.trgDodge && owner->cockpit) key.worldDirectionFlick = ToWorld(key.screenDirectionFlick);
  // The default for a player without a cockpit; otherwise Update replaces it on the copy.
  key.targetRotationYaw = KeyInput::NoYaw;
}

void PlayerIntelligencePadControl::TurnCameraRound() const {
  using enum PlayerStateId;
  if (const PlayerStateId state = owner->GetState(); state == Dash || state == Aim || state == GangActionCharging)
    return;
  Cockpit& cockpit = *owner->cockpit;
  cockpit.lookPointEulerAngles.y += 180;
  cockpit.isDisableInterpolationOnNextUpdate = true;
  cockpit.targetCameraYawWalkToIdle = Cockpit::NoYaw;  // or the camera would turn straight back
}

float PlayerIntelligencePadControl::CameraYaw() const { return ToEuler(owner->cockpit->camera->object->Rotation()).y; }

Vec3 PlayerIntelligencePadControl::ToWorld(Vec2 stick) const {
  // Only the yaw is used, so a camera that looks down neither tilts nor shortens the direction.
  // The stick's y becomes the world's z.
  return Normalized(FromEuler({0, CameraYaw(), 0}) * Vec3(stick.x, 0, stick.y));
}

float PlayerIntelligencePadControl::TargetYaw() const {
  using enum PlayerStateId;
  const PlayerStateId state = owner->GetState();
  if (state == MeleeAttack) {
    const Ref<AimTarget> target = owner->States().aim.meleeAttackTarget;
    if (!target) return KeyInput::NoYaw;
    const Vec3 way = target->CenterPosition() - owner->CenterPosition();
    // The yaw counts from the z axis: a way along +z gives 0, and one along +x gives 90.
    return Degrees(std::atan2(way.x, way.z));
  }
  // Right after an emote or a special skill, the camera still looks from somewhere else.
  if (state == Idle && owner->PrevState() == Emotion && owner->States().idle.intelTimer <= 0) return KeyInput::NoYaw;
  // Until the blend has ended, the camera's yaw isn't yet the one that the player should face.
  if (owner->PrevState() == GangSkill && GameManager::I()->cameraBrain->IsBlending()) return KeyInput::NoYaw;

  const bool facesCamera =
      state == Idle || state == Aim || state == Reload || state == GangActionCharging || state == GangAction;
  return facesCamera ? CameraYaw() : KeyInput::NoYaw;
}

}  // namespace Qel
