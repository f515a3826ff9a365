// How the states move and turn a player's body.

#include "actor/Actor.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/stage/StageGimmicks.h"
#include "core/helpers/FrameBlend.h"
#include "core/helpers/Numbers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"

namespace Qel {

namespace {

// A remote body follows the server's height only in the direction in which it moves, unless it is this far off.
constexpr float MaxHeightError = 1;

// A remote player's keys come only a few times a second, so its turns are spread over the frames until the next ones.
constexpr float RemoteTurnShare = 0.18f;

void Brake(Vec3& velocity, float speedLoss) { velocity = MoveTowards(velocity, {}, speedLoss); }

void ClampSpeed(Vec3& velocity, float min, float max) {
  velocity = Normalized(velocity) * std::min(std::max(glm::length(velocity), min), max);
}

float SpeedRateOf(const PlayerShared& player) {
  const float byGold =
      player.CharacterSettings().curveGoldAmountToMoveSpeedRate.Evaluate(float(player.status.gold.Value()));
  return std::max(
      0.0f, player.status.speed.Value() + player.motion.chaseSpeedRate + player.statusEffects.MoveSpeedRate(byGold));
}

const ActionSettings::Crouch& PostureRatesOf(const PlayerShared& player) {
  static const ActionSettings::Crouch upright;
  return player.flag.isCrouch.Value() ? player.actionSettings->crouch : upright;
}

// Only the local player is pushed. Its other roles follow the position that it reports.
Vec3 KeepOutPushOn(const PlayerShared& player) {
  const PlayerMotion& motion = player.motion;
  if (!motion.isLand || !motion.groundCollider || player.ActorRole() != ActorType::Local) return {};
  const Ref<BeltConveyor> area = motion.groundCollider->object->Get<BeltConveyor>();
  return area ? area->PushAt(player.GetOwnerPosition()) : Vec3();
}

}  // namespace

float PlayerState::TopSpeed() const {
  if (traits.moves != Moves::Steered || !IsCanAddSpeed() || !Action().isCanAddSpeed) return 0;
  return Action().maxSpeed * SpeedRateOf(owner) * PostureRatesOf(owner).maxSpeedRate;
}

void PlayerState::Move(const KeyInput& key, float deltaTime, Moves moves) {
  const ActionSettings::Action& action = Action();
  const ActionSettings::Crouch& posture = PostureRatesOf(owner);
  const float rate = SpeedRateOf(owner);
  PlayerMotion& motion = owner.motion;

  const bool canSpeedUp = moves == Moves::Steered && IsCanAddSpeed() && action.isCanAddSpeed;
  const bool isPressed = key.isInputWalk || (key.isInputDash && IsDashAction());
  if (canSpeedUp && isPressed) Accelerate(key, posture.accelRate * rate * action.accel * deltaTime);
  motion.moveVelocity.y = 0;
  if (!canSpeedUp || !key.isInputWalk) Brake(motion.moveVelocity, action.brake * posture.brakeRate * deltaTime);
  if (moves == Moves::Steered) {
    ClampSpeed(motion.moveVelocity, action.minSpeed * std::min(rate, 1.0f) * posture.minSpeedRate,
               action.maxSpeed * rate * posture.maxSpeedRate);
  }

  const float lookAhead = BattleParams().player.groundCheck.frontNormalApplyRate;
  ApplyVelocity(Lerp(motion.groundNormal, motion.groundFrontNormal, lookAhead), deltaTime);
}

void PlayerState::Stay(float deltaTime) {
  owner.motion.moveVelocity.y = 0;
  Brake(owner.motion.moveVelocity, Action().brake * PostureRatesOf(owner).brakeRate * deltaTime);
  ApplyVelocity(owner.motion.groundNormal, deltaTime);
}

void PlayerState::Accelerate(const KeyInput& key, float speedGain) {
  if (key.worldDirection == Vec3()) return;
  PlayerMotion& motion = owner.motion;
  if (traits.state == State::Dash) {
    // Steering turns the whole velocity at once.
    const Quat heading = FromEuler({0, owner.States().dash.moveDirectionYaw, 0});
    motion.moveVelocity = heading * Vec3(0, 0, motion.MoveSpeed() + speedGain);
  } else {
    motion.moveVelocity += key.worldDirection * speedGain;
  }
}

void PlayerState::ApplyVelocity(const Vec3& groundNormal, float deltaTime) {
  PlayerMotion& motion = owner.motion;
  Brake(motion.forceVelocity, BattleParams().player.forceBrake * deltaTime);

  // These three leave the ground, so they fall although the ground check still finds it.
  const bool isLeaping =
      traits.state == State::Jump || traits.state == State::DashLongJump || traits.state == State::TakeOff;
  const float fall = Physics::Gravity().y * deltaTime;
  const float bodySpeed = owner.rigidbody->velocity.y - motion.moveFinalVelocity.y;
  if (!motion.isLand || isLeaping) {
    motion.gravity += fall;
  } else {
    motion.gravity = bodySpeed <= 0 ? bodySpeed : fall;
  }
  motion.gravity = std::max(motion.gravity, PlayerShared::FastestFall);

  const Quat slope = motion.isLand ? FromToRotation(Axis::Up, groundNormal) : Quat();
  motion.moveFinalVelocity = slope * motion.moveVelocity;
  motion.slideVelocity = slope * KeepOutPushOn(owner);
  motion.moveMagnitude = motion.MoveSpeed();
  owner.rigidbody->velocity =
      motion.moveFinalVelocity + motion.forceVelocity + motion.slideVelocity + Axis::Up * motion.gravity;
}

void PlayerState::MoveMotionTransformDelta(float deltaTime) {
  const ActionSettings::Action& action = Action();
  Brake(owner.motion.moveVelocity, action.brake * deltaTime);
  ClampSpeed(owner.motion.moveVelocity, action.minSpeed, action.maxSpeed);

  SceneObject& model = *owner.actor->object;
  const Vec3 delta = model.LocalRotation() * model.LocalPosition();
  model.SetLocalPose({}, {});
  if (delta != Vec3()) owner.rigidbody->MovePosition(owner.GetOwnerPosition() + owner.GetOwnerRotation() * delta);
}

// The body turns at once. If it waited for the next fixed step, the turns of one frame or of two would add up by
// chance, and the model would shake.
void PlayerState::TurnTowards(float yaw, float maxDegrees) {
  const float present = ToEuler(owner.GetOwnerRotation()).y;
  float degrees = DeltaAngle(present, yaw);
  if (owner.ActorRole() == ActorType::Client) degrees *= FrameBlend(RemoteTurnShare);
  owner.motion.turnAmount = std::clamp(degrees, -maxDegrees, maxDegrees);
  owner.rigidbody->CorrectRotation(FromEuler({0, present + owner.motion.turnAmount, 0}));
}

void PlayerState::TurnToTargetYaw(const KeyInput& key, float deltaTime) {
  if (!std::isnan(key.targetRotationYaw))
    TurnTowards(key.targetRotationYaw, owner.CurrentActionRotateSpeed() * deltaTime);
}

void PlayerState::SyncTransform(const SyncTarget& target, Sync sync) {
  if (sync == Sync::None) return;
  const Vec3 present = owner.GetOwnerPosition();
  Vec3 next = Lerp(present, target.position, target.positionRate);

  const float rise = target.position.y - present.y;
  const bool movesThatWay = rise * owner.motion.gravity >= 0 || owner.motion.isLand;
  // The pull sets in gently. With a hard limit, a body that moves away would be thrown back every other frame.
  const float pull = movesThatWay ? 1 : Clamp01(std::abs(rise) - MaxHeightError);
  next.y = sync == Sync::WithoutHeight ? present.y : Lerp(present.y, target.position.y, target.heightRate * pull);
  owner.rigidbody->CorrectPosition(next);

  if (sync == Sync::PositionOnly) return;
  const float rotationRate = std::max(target.rotationRate, target.positionRate);
  owner.rigidbody->CorrectRotation(Slerp(owner.GetOwnerRotation(), target.rotation, rotationRate));
}

}  // namespace Qel
