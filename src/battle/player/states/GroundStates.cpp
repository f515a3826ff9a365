/*
 * Decides how a player on the ground goes from one action to the next. Each Decide tests the key
 * in order of priority and the first match changes the state, so moving a line changes which input
 * wins. Idle is the hub that most paths lead back to, and walking and dashing also look for
 * obstacles through the action checker. The dash builds its own heading from the stick, while the
 * dodge fixes its facing on entry and counts how closely it follows the last one. Entry code reads
 * the owner's current key, whereas Decide may alter the key it is given.
 */
#include "battle/player/states/GroundStates.h"

#include "actor/Actor.h"
#include "actor/events/TimelineEventHandler.h"
#include "battle/player/PlayerActionChecker.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/server/BattleServer.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/weapons/Weapon.h"
#include "core/helpers/Vectors.h"
#include "engine/base/Random.h"
#include "engine/gpu/Gpu.h"
#include "engine/physics/Rigidbody.h"
#include "shell/GameManager.h"
#include "shell/settings/InputSettings.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {

namespace {

using StateId = PlayerStateId;

// The threshold is a global of the renderer, shared by everything drawn, so only the player with a
// cockpit may set it.
void SetSeeThroughDistance(const PlayerShared& player, float distance) {
  if (player.cockpit) Gpu::I()->globals.Set("_ObstacleDitherThreshold", distance);
}

// The animator blends out of some states in a way of their own.
int PreviousStateType(StateId previous) {
  switch (previous) {
    case StateId::Aim: return 1;
    case StateId::GangActionCharging: return 2;
    case StateId::Dash: return 4;
    case StateId::DashGetOver: return 5;
    default: return 0;
  }
}

// An enemy relaxes while no opponent is near. Only the server knows of them.
void ChooseEnemyPose(PlayerShared& enemy) {
  constexpr float AlertDistance = 50;
  const auto* server = dynamic_cast<const PlayerServer*>(&enemy);
  const bool isAlert =
      server && std::ranges::any_of(server->battleServer->players, [&](const Ref<PlayerServer>& other) {
        return other->teamId != enemy.teamId && other->IsValidAimTarget() &&
               IsDistanceLess(other->GetOwnerPosition(), enemy.GetOwnerPosition(), AlertDistance);
      });
  if (isAlert) enemy.actor->SetInteger(Actor::hash_int_relax_type, Random::Shared().Range(0, 4));
  enemy.actor->SetBool(Actor::hash_bool_relax, !isAlert);
}

// A jump needs both the walk input and the checker's consent. Otherwise, as for a player without a
// checker, it becomes a plain fall.
void LeaveGround(PlayerShared& player, const KeyInput& key) {
  if (key.isInputWalk && player.actionChecker && player.actionChecker->IsJump()) return player.SetState(StateId::Jump);
  player.States().fly.Begin();
}

// This gang rides on her demon hand while she dashes.
void ShowDashHand(const PlayerShared& player, bool isShown) {
  if (player.actor->character.characterId != Game::CharacterId::Nemo || !player.actor->isPartsCombined) return;
  if (player.IsClient() && player.timelineEventHandler) {
    // A scale of 0 shrinks the bone to nothing, which hides the hand without removing it.
    player.timelineEventHandler->SendBoneScale("wpB_hand01", Vec3(isShown ? 1 : 0));
  }
}

const auto& PadSettings() { return InputSettings::Current().virtualPad; }

}  // namespace

// --- Idle ---

void PlayerStateIdle::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  SetSeeThroughDistance(owner, BattleParams().common.seeThroughDistance);
  owner.isAttackable = owner.isThrowable = false;
  // Only standing still clears this sum. Going from a dash to a walk and back keeps adding to it.
  owner.States().dash.accumulatedDamage = 0;

  Actor& actor = *owner.actor;
  actor.SetInteger(Actor::hash_int_prev_state_type, PreviousStateType(previous));
  // Triggers that nothing has consumed yet would pull the animator straight out of idle again, so
  // they are cleared before the new one is set.
  actor.ResetTrigger(Actor::hash_trg_state_dash);
  actor.ResetTrigger(Actor::hash_trg_state_gang_action_charging);
  actor.SetTrigger(Actor::hash_trg_state_idle);
  if (owner.IsEnemy()) ChooseEnemyPose(owner);
}

bool PlayerStateIdle::IsCanAddSpeed() const { return owner.CanWalk() && !owner.localCurrentKey.reserveGangSkill; }

void PlayerStateIdle::Decide(KeyInput& key, float) {
  const Ref<Weapon> weapon = owner.status.CurrentWeapon();
  // An overheated weapon acts as if reload had been pressed. The key is changed in place, so
  // whatever reads it afterwards sees the press too.
  if (weapon && weapon->UsesHeatGauge() && weapon->isOverheat) key.trgReload = true;

  if (WaitForGangSkill(key)) return;
  if (owner.motion.isFlying.Value()) return LeaveGround(owner, key);
  if (owner.CanUseGangAction()) {
    // An action that can start right away comes first. Only if it doesn't does a held button lead
    // to charging.
    if (TryGangAction(key)) return;
    if (key.isInputGangAction) return owner.SetState(State::GangActionCharging);
  }
  if (key.trgDodge && owner.CanDodge()) return owner.SetState(State::Dodge);
  if (key.trgEmotion) return owner.SetState(State::Emotion);
  if (key.boolAiming && owner.CanAttack() && owner.CanAim()) return owner.SetState(State::Aim);
  if (key.isInputDash && owner.CanDash()) return owner.SetState(State::Dash);
  if (key.isInputWalk && owner.CanWalk()) return owner.SetState(State::Walk);
}

// --- Walk ---

void PlayerStateWalk::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  owner.actor->SetTrigger(Actor::hash_trg_state_walk);
}

bool PlayerStateWalk::IsCanAddSpeed() const { return !owner.localCurrentKey.reserveGangSkill; }

void PlayerStateWalk::Decide(KeyInput& key, float) {
  if (!WaitForGangSkill(key)) ChooseAction(key);

  // A bot needs no dash to get past an obstacle.
  const PlayerActionChecker* checker = owner.actionChecker.Get();
  // ChooseAction may already have changed the state. Going on would then start a second action on
  // top of the first, hence the check that the player is still walking.
  if (!owner.IsBot() || !checker || owner.GetState() != State::Walk) return;
  PlayerStates& states = owner.States();
  if (states.dashGetOver.TryBegin(checker->IsGetOver(), key.trgDashGetOver)) return;
  if (states.dashSliding.TryBegin(checker->IsSliding(), key.trgDashSliding)) return;
  states.dashClimb.TryBegin(bool(checker->climb), key.trgDashClimb);
}

void PlayerStateWalk::ChooseAction(KeyInput& key) {
  if (owner.motion.isFlying.Value()) return LeaveGround(owner, key);
  if (key.trgDodge && owner.CanDodge()) return owner.SetState(State::Dodge);
  if (key.trgEmotion) return owner.SetState(State::Emotion);
  // Landing, getting up and the like go on to a walk, even if the finger that strafes has been aiming all the time.
  if (!owner.IsBot() && key.boolAiming && owner.CanAttack() && owner.CanAim()) return owner.SetState(State::Aim);
  if (key.isInputDash && owner.CanDash()) {
    if (const PlayerActionChecker* checker = owner.actionChecker.Get()) {
      // Short obstacles are tried before the dash begins, so a player right in front of one vaults
      // or slides without a dash in between. The long ones need the run-up and are tried in the
      // dash itself.
      if (owner.States().dashGetOver.TryBegin(bool(checker->getOverShort), key.trgDashGetOver)) return;
      if (owner.States().dashSliding.TryBegin(bool(checker->slidingShort), key.trgDashSliding)) return;
    }
    return owner.SetState(State::Dash);
  }
  if (owner.CanUseGangAction()) {
    if (TryGangAction(key)) return;
    if (key.isInputGangAction) return owner.SetState(State::GangActionCharging);
  }
  if (!key.isInputWalk || !owner.CanWalk()) owner.SetState(State::Idle);
}

void PlayerStateWalk::UpdateRotation(const KeyInput& key, float deltaTime) {
  // Without a direction there is no yaw to turn to, and a player who is blocked shouldn't spin on
  // the spot. The backward flag keeps its last value meanwhile.
  if (key.worldDirection == Vec3() || owner.motion.moveVelocity == Vec3()) return;
  owner.motion.isWalkBackward = key.isWalkBackward;
  // Walking backward turns the target by half a circle: moving towards yaw 170 makes the body face
  // 350, which is -10.
  TurnTowards(YawOf(key.worldDirection) + (key.isWalkBackward ? 180 : 0), owner.CurrentActionRotateSpeed() * deltaTime);
}

// --- Dash ---

void PlayerStateDash::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  SetSeeThroughDistance(owner, BattleParams().common.seeThroughDistanceWhileDashing);
  steeringRotationSpeed = 0;
  const KeyInput& key = owner.localCurrentKey;
  moveDirectionYaw = owner.IsBot() ? YawOf(key.worldDirection) : key.actionRotationY;
  // Coming out of another dash action continues the same run, so it doesn't vibrate again.
  if (owner.ActorRole() == ActorType::Local && !PlayerShared::IsDashActionState(previous)) {
    UIManager::I()->PlayVibration(UIManager::VibrationKind::VeryShort);
  }
  owner.actor->SetTrigger(Actor::hash_trg_state_dash);
}

void PlayerStateDash::OnExit(State) { ShowDashHand(owner, false); }

void PlayerStateDash::UpdateAction(const KeyInput& key, float deltaTime) {
  PlayerState::UpdateAction(key, deltaTime);
  // This is repeated on every update because the call does nothing until the actor's parts are
  // combined, which may happen after the dash has begun.
  ShowDashHand(owner, true);
}

void PlayerStateDash::Decide(KeyInput& key, float) {
  if (WaitForGangSkill(key)) return;
  if (key.boolAiming && owner.CanAttack() && owner.CanAim()) return owner.SetState(State::Aim);

  if (const PlayerActionChecker* checker = owner.actionChecker.Get()) {
    // A slowed player can't take the run-up.
    const bool isFast = !owner.statusEffects.Has(Game::Skill::Id::DownMoveSpeed);
    PlayerStates& states = owner.States();
    // The chain stops at the first move that begins, in the order vault, slide, climb. With the
    // slowing effect, only the short vaults and slides remain, while climbing is unaffected.
    if (states.dashGetOver.TryBegin(checker->getOverShort || (checker->getOverLong && isFast), key.trgDashGetOver) ||
        states.dashSliding.TryBegin(checker->slidingShort || (checker->slidingLong && isFast), key.trgDashSliding) ||
        states.dashClimb.TryBegin(bool(checker->climb), key.trgDashClimb)) {
      return;
    }
    // Losing the ground doesn't end the dash by itself. If the checker allows no jump, the dash
    // goes on for as long as its input and CanDash hold.
    if (owner.motion.isFlying.Value() && checker->IsJump()) {
      key.trgDashLongJump = true;
      return owner.SetState(State::DashLongJump);
    }
  }
  if (!key.isInputDash || !owner.CanDash()) ResumeMoving(key);
}

void PlayerStateDash::UpdateRotation(const KeyInput& key, float deltaTime) {
  const ActionSettings::Dash& dash = owner.actionSettings->dash;
  // Only the sideways part of the stick steers: a direction with x = 0.5 pushed to 0.8 gives 0.4.
  // Its size picks the rate from the curve and its sign picks the side.
  const float deflection = key.screenDirection.x * key.screenDistance;
  const float rate = PadSettings().dashInputHorizontalToRotationRate.Evaluate(std::abs(deflection));
  steeringRotationSpeed += (deflection > 0 ? 1 : -1) * rate * dash.rotateAccel * deltaTime;
  // The limit follows the rate, so easing the stick slows the turn at once instead of letting it
  // run on. With a maximum of 100 and a rate that falls to 0.3, a speed of 90 drops to 30.
  steeringRotationSpeed = std::clamp(steeringRotationSpeed, -rate * dash.rotateSpeedMax, rate * dash.rotateSpeedMax);
  moveDirectionYaw += steeringRotationSpeed * deltaTime;
  // The heading runs ahead and the body follows at its own limited speed, so the two can differ
  // for a while.
  TurnTowards(moveDirectionYaw, owner.CurrentActionRotateSpeed() * deltaTime);
}

void PlayerStateDash::OnChangeSyncTransform() {
  PlayerState::OnChangeSyncTransform();
  // Steering adds to the stored heading, so the received yaw has to replace it. Otherwise the body
  // would turn back towards the old one.
  moveDirectionYaw = ToEuler(owner.lastSyncRotation).y;
}

// --- Dodge ---

bool PlayerStateDodge::CanInputDodge() const {
  return owner.GetState() != State::Dodge || intelTimer >= owner.actionSettings->dodge.continuousDodgeAcceptTime;
}

void PlayerStateDodge::OnEnter(State previous) {
  const ActionSettings::Dodge& dodge = owner.actionSettings->dodge;
  // The timer runs in every state and is compared before it is cleared. With a break time of 1 s,
  // a dodge 0.6 s after the last one raises the count and one after 1.5 s resets it. The timer
  // starts at infinity, so the first dodge counts as 0.
  continuousDodgeCount = continuousDodgeTimer < dodge.continuousBreakTime ? continuousDodgeCount + 1 : 0;
  continuousDodgeTimer = 0;
  PlayerState::OnEnter(previous);
  owner.dodgeIncreaseAttackTimeCount = dodge.dodgeIncreaseAttackTime;
  owner.isFlickUsed = true;

  using Direction = Actor::DodgeDirectionType;
  const KeyInput& key = owner.localCurrentKey;
  // The angle is measured from the stick's forward axis, since x comes first: forward is 0, either
  // side 90 and back 180. Left and right fall together here and are told apart by the sign of x
  // below.
  const float angle = std::abs(Degrees(std::atan2(key.screenDirection.x, key.screenDirection.y)));
  const Direction direction = angle < PadSettings().dodgeSidewardInputDegree    ? Direction::Front
                              : angle >= PadSettings().dodgeBackwardInputDegree ? Direction::Back
                              : key.screenDirection.x < 0                       ? Direction::Left
                                                                                : Direction::Right;
  // The body keeps facing ahead: each direction is a quarter turn further.
  facingYaw = YawOf(key.worldDirectionFlick) + 90 * static_cast<float>(direction);
  owner.actor->SetDodgeDirectionType(direction);
  owner.actor->SetTrigger(Actor::hash_trg_state_dodge);
  if (owner.IsServerObject()) ++owner.result.dodgeCount;
}

void PlayerStateDodge::ApplyInitialForce() {
  float rate = owner.actionSettings->dodge.curveContinuousDodgeForceRate.Evaluate(float(continuousDodgeCount));
  // Slowing effects weaken the step but faster movement doesn't lengthen it: a rate of -0.3 gives
  // 0.7, and +0.2 is cut to 1. The lower bound keeps a heavy slowdown from reversing the step.
  rate *= std::clamp(1 + owner.statusEffects.MoveSpeedRate(1), 0.0f, 1.0f);
  // Only the yaw of the flick is used, so the force from the settings keeps its own upward part.
  const Quat heading = FromEuler({0, YawOf(owner.localCurrentKey.worldDirectionFlick), 0});
  owner.motion.moveVelocity = heading * Action().force * rate;
}

void PlayerStateDodge::OnExit(State next) {
  // Both the body's and the motion's speed are cleared, or the rest of the step would mix with the
  // knockback.
  if (next == State::KnockBack) owner.rigidbody->velocity = owner.motion.moveVelocity = {};
}

void PlayerStateDodge::Decide(KeyInput& key, float) {
  const ActionSettings::Dodge& dodge = owner.actionSettings->dodge;
  // Aiming and a further dodge may cut the step short, each after its own accept time. Everything
  // else waits for dodgeMoveTime.
  if (intelTimer >= dodge.dodgeAttackAcceptTime && key.boolAiming && owner.CanAttack() && owner.CanAim()) {
    return owner.SetState(State::Aim);
  }
  if (CanInputDodge() && key.trgDodge && owner.CanDodge()) return owner.SetState(State::Dodge);
  if (intelTimer < dodge.dodgeMoveTime) return;
  if (owner.motion.isFlying.Value()) return owner.States().fly.Begin();
  // Idle's own Decide then picks up whatever input is still held.
  owner.SetState(State::Idle);
}

void PlayerStateDodge::UpdateRotation(const KeyInput&, float deltaTime) {
  TurnTowards(facingYaw, owner.CurrentActionRotateSpeed() * deltaTime);
}

}  // namespace Qel
