// Actor: the animator's parameters and states, and the hit-stop.

#include "actor/Actor.h"
#include "actor/ActorHelpers.h"
#include "actor/IActorOwner.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Rigidbody.h"

namespace Qel {
namespace {

using State = ActorMotion::State;

constexpr float CrouchHeightRate = 0.6f;
constexpr float MaxDashFront = 7;
constexpr float MaxDashSide = 6;
constexpr std::string_view EmotionClipNames[] = {"emotion01", "emotion02"};

Actor::LowerBodyBlendType LowerBodyOf(State state) {
  using enum Actor::LowerBodyBlendType;
  switch (state) {
    case State::IdleOrWalk: return IdleOrWalk;
    case State::Reload: return Reload;
    case State::Aim: return Aim;
    case State::Dodge: return Dodge;
    default: return OtherAction;
  }
}

// False for the triggers that go on within a state, or that play over one.
bool EntersState(int32_t trigger) {
  // A trigger that is missing from this list counts as entering a state, so SetTrigger will reset
  // the one before it.
  constexpr int32_t Others[] = {Actor::hash_trg_fire,
                                Actor::hash_trg_damage,
                                Actor::hash_trg_crouch,
                                Actor::hash_trg_weapon_charged,
                                Actor::hash_trg_state_reload_upper,
                                Actor::hash_trg_state_gang_action_end,
                                Actor::hash_trg_state_special_skill_end,
                                Actor::hash_trg_state_steal_end};
  return std::ranges::find(Others, trigger) == std::end(Others);
}

// True in the step in which the time runs out.
bool CountDown(float& timeLeft, float deltaTime) { return timeLeft > 0 && (timeLeft -= deltaTime) <= 0; }

}  // namespace

void Actor::InitAnimation() {
  if (player) SetMotionSpeeds(player->GetActorMotion());
}

void Actor::UpdateAnimator(float deltaTime) {
  // This timer runs even without an animator or a player, while the hit-stop below counts down
  // only when both are there.
  if (CountDown(changeColorTimeLeft, deltaTime)) RestoreColor();
  if (!animator || !player) return;
  if (CountDown(hitstopTimeLeft, deltaTime)) RestoreHitStop();

  const ActorMotion motion = player->GetActorMotion();
  SetMoveBlends(motion, deltaTime);
  SetMotionSpeeds(motion);
  SetStateFlags(motion);
}

void Actor::SetMoveBlends(const ActorMotion& motion, float deltaTime) {
  const Quat toLocal = glm::inverse(player->ActorBody()->object->Rotation());
  // A client takes its direction from the measured velocity, the others from input. Without input
  // the last local direction stays, so a body that slows down still blends the way it was going.
  if (player->ActorRole() == ActorType::Client) {
    localMoveDirection = toLocal * Normalized(positionBaseVelocity);
  } else if (motion.isInputWalk || motion.isInputDash) {
    localMoveDirection = toLocal * motion.worldDirection;
  }
  const float speed = glm::length(positionBaseVelocity);
  localVelocity = localMoveDirection * speed;

  // On a slope part of the speed is vertical, and it is added back whether the way leads up or
  // down: z = 3 with y = -1 gives 4.
  float front = localVelocity.z + (motion.isOnSlope ? std::abs(localVelocity.y) : 0);
  float side = motion.isWalkBackward ? 0 : localVelocity.x;
  // The turn is a rate per second, so a step of no length has to give 0 instead of dividing by
  // zero.
  float turn = deltaTime > 0 ? motion.turnAmount / deltaTime : 0;
  if (motion.state == State::Dodge) {
    front = 0;
  } else if (motion.state == State::Dash) {
    // A steering speed of 50 gives 5 to the side, and 90 would give 9 but is held at 6.
    side = std::clamp(motion.steeringRotationSpeed / 10, -MaxDashSide, MaxDashSide);
    front = std::clamp(motion.moveMagnitude, -MaxDashFront, MaxDashFront);
  } else if (motion.state == State::DashClimb) {
    front = side = turn = 0;
  }
  // Uses the front value after the changes for each state, so it is 0 in Dodge and DashClimb.
  // Speed 4 with front 3.2 gives 1.25, and a negative front gives a negative ratio.
  moveSpeedRatio = front != 0 ? speed / front : 0;

  // GangAction and Dodge pass a damp time of 0 instead of animatorMoveParamDampTime.
  const bool isDamped = motion.state != State::GangAction && motion.state != State::Dodge;
  const float dampTime = isDamped ? animatorMoveParamDampTime : 0;
  SetFloat(hash_blend_move_speed, speed, dampTime, deltaTime);
  SetFloat(hash_blend_move_front, front, dampTime, deltaTime);
  SetFloat(hash_blend_move_side, side, dampTime, deltaTime);
  SetFloat(hash_blend_move_turn, turn, dampTime, deltaTime);
  if (motion.isInputWalk) {
    SetFloat(hash_blend_move_front_while_input, front, dampTime, deltaTime);
  } else {
    // Without walk input the value drops to 0 through the overload that takes no damp time.
    SetFloat(hash_blend_move_front_while_input, 0);
  }
}

void Actor::SetMotionSpeeds(const ActorMotion& motion) {
  // Without speeds the parameters keep the values that were set last.
  if (!motion.speeds) return;
  SetFloat(hash_float_walk_motion_speed, motion.speeds->walk);
  SetFloat(hash_float_aiming_walk_motion_speed, motion.speeds->aimingWalk);
  SetFloat(hash_float_crouch_walk_motion_speed, motion.speeds->crouchWalk);
  SetFloat(hash_float_dash_motion_speed, motion.speeds->dash);
  SetFloat(hash_float_dodge_motion_speed, motion.speeds->dodge);
}

void Actor::SetStateFlags(const ActorMotion& motion) {
  // Acts only in the step in which crouching starts or ends, so the collider isn't resized in
  // every step.
  if (std::exchange(wasCrouching, motion.isCrouch) != motion.isCrouch) {
    SetBool(hash_trg_crouch, motion.isCrouch);
    ChangeBodyHitCollider(!motion.isCrouch);
  }
  // A knock-out clears all the flags below, but the lower body type still follows the state.
  const bool isUp = !motion.isKnockOut;
  SetBool(hash_bool_aiming, isUp && motion.state == State::Aim);
  SetBool(hash_bool_attack, isUp && motion.isAttack);
  SetBool(hash_bool_reload, isUp && motion.isReloading);
  SetBool(hash_bool_crouch, isUp && motion.isCrouch);
  SetBool(hash_bool_revolver, isUp && motion.isInputRevolver);
  SetBool(hash_bool_input_move, isUp && (motion.isInputWalk || motion.isInputDash));
  SetInteger(hash_int_lower_blend_type, static_cast<int>(LowerBodyOf(motion.state)));
}

void Actor::SetFloat(int32_t hash, float value) {
  if (animator) animator->SetFloat(hash, value);
}

void Actor::SetFloat(int32_t hash, float value, float dampTime, float deltaTime) {
  if (animator) animator->SetFloat(hash, value, dampTime, deltaTime);
}

void Actor::SetTrigger(int32_t hash) {
  // The previous state's trigger is cleared so that it can't fire late if the animator hasn't used
  // it. This must come before the new one is set: when the same trigger is given twice, the reset
  // would otherwise wipe it out.
  if (EntersState(hash)) ResetTrigger(std::exchange(lastStateTrigger, hash));
  SetFloat(hash, 1);
}

void Actor::ResetAllParameters() {
  if (animator) animator->ResetParameters();
}

Actor::DamageDirectionType Actor::DamageDirectionOf(float dirY) {
  using enum DamageDirectionType;
  // dirY is in half turns: -0.5 gives -1 (Right), 0.2 gives 0 (Back), 0.5 gives 1 (Left). Both 1
  // and -1 mean a half turn and end up as Front. Halves round to even by default, so 0.25 is still
  // Back and 0.75 is already Front.
  const float quarterTurns = std::nearbyint(2 * dirY);
  return quarterTurns == -1 ? Right : quarterTurns == 0 ? Back : quarterTurns == 1 ? Left : Front;
}

void Actor::SetDamage(float dirX, float dirY, bool playDamageMotion) {
  // The direction is stored before the trigger, so it is in place when the damage motion starts,
  // and it is updated even if no motion plays.
  SetFloat(hash_blend_damage_direction_x, dirX);
  SetFloat(hash_blend_damage_direction_y, dirY);
  SetInteger(hash_int_damage_direction_type, static_cast<int>(DamageDirectionOf(dirY)));
  if (playDamageMotion) SetTrigger(hash_trg_damage);
}

bool Actor::SetEmotion(int emotionIndex) {
  // A negative index turns into a huge one here, so the size check below rejects it too.
  const auto index = static_cast<size_t>(emotionIndex);
  if (!animator || index >= emotionAnimationClips.size() || !emotionAnimationClips[index]) return false;
  // The two slots take turns, so the new clip never replaces the one that was set just before, and
  // the type changes even when the same emotion is repeated.
  emotionSwitchIndex = 1 - emotionSwitchIndex;
  SetInteger(hash_int_emotion_type, emotionSwitchIndex);
  animator->OverrideClip(EmotionClipNames[emotionSwitchIndex], emotionAnimationClips[index]);
  return true;
}

void Actor::ChangeAnimatorCullingMode(bool alwaysAnimate) {
  using enum Animator::CullingMode;
  if (animator) animator->cullingMode = alwaysAnimate ? AlwaysAnimate : SkipPoseWhenUnseen;
}

void Actor::ChangeBodyHitCollider(bool isOriginalSize) {
  if (!bodyHitCollider) return;
  // Starts from the stored original height, so repeated calls don't shrink it further. With 1.8 a
  // crouch gives 1.08 and a center at 0.54, which keeps the bottom end in place.
  const float height = bodyHitColliderHeightOrg * (isOriginalSize ? 1 : CrouchHeightRate);
  bodyHitCollider->SetHeight(height);
  bodyHitCollider->SetCenter(Axis::Up * (height / 2));
}

// During a transition this is the state being entered, and the tag and time queries built on it
// follow suit. Without an animator it is a default value.
AnimatorStateInfo Actor::GetCurrentAnimatorStateInfo(size_t layer) const {
  return animator ? AnimatorExtension::EnteredState(*animator, layer) : AnimatorStateInfo();
}

bool Actor::IsTag(int32_t tagHash, size_t layer) const { return GetCurrentAnimatorStateInfo(layer).IsTag(tagHash); }

float Actor::GetAnimationNormalizedTime(size_t layer) const {
  return GetCurrentAnimatorStateInfo(layer).normalizedTime;
}

float Actor::GetAnimationTime(size_t layer) const {
  return animator ? AnimatorExtension::SecondsInState(*animator, layer) : 0;
}

float Actor::GetAnimationDuration(std::string_view clipName) const {
  if (!animator) return 0;
  for (const AssetRef<AnimationClip>& clip : animator->Clips()) {
    // The first clip of that name wins, and its length takes no account of the animator's speed.
    // An unknown name gives 0.
    if (clip->name == clipName) return clip->length;
  }
  return 0;
}

void Actor::SetAnimationNormalizedTime(float normalizedTime, size_t layer) {
  if (animator) animator->Play(GetCurrentAnimatorStateInfo(layer).fullPathHash, layer, normalizedTime);
}

void Actor::SetAnimationTime(float seconds, size_t layer) {
  // Half a second into a state of 2 seconds becomes 0.25.
  SetAnimationNormalizedTime(seconds / GetCurrentAnimatorStateInfo(layer).length, layer);
}

bool Actor::IsAnimatorTransition(float seconds, size_t layer) const {
  if (!animator) return false;
  const AnimatorTransitionInfo transition = animator->Transition(layer);
  // Compares the part of the transition that has passed: a duration of 0.25 at a normalized time
  // of 0.4 gives 0.1.
  return transition.duration * transition.normalizedTime > seconds;
}

void Actor::SetHitStop(float stopTime, float speed) {
  if (!(stopTime > 0)) return;  // no timer would end it
  // A second stop restarts the timer and sets its own speed, even if it ends sooner than the first
  // would have.
  hitstopTimeLeft = stopTime;
  if (animator) animator->speed = speed;
  if (!player) return;
  // Puts zeros in place of the owner's velocities and hands back the old ones, which
  // RestoreHitStop returns later.
  const ActorVelocities held = player->ExchangeVelocities({});
  const Vec3 body = std::exchange(player->ActorBody()->velocity, {});
  // A second stop during the first would only save the zeros that the first has left.
  if (!hitStopReserved) hitStopReserved = {held.move, held.force, body};
}

void Actor::RestoreHitStop() {
  hitstopTimeLeft = 0;
  if (animator) animator->speed = 1;
  // Emptying the reserve lets the next stop save afresh, and a second restore gives nothing back
  // twice. Without a player the saved velocities are dropped.
  const std::optional<ReservedVelocities> reserved = std::exchange(hitStopReserved, std::nullopt);
  if (!reserved || !player) return;
  player->ExchangeVelocities({reserved->move, reserved->force});
  player->ActorBody()->velocity = reserved->body;
}

}  // namespace Qel
