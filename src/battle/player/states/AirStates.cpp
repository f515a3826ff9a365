/*
 * Takes a player off the ground and back onto it. Each state but TakeOff fires its animator
 * trigger on entry; after that, Decide uses the ground contact, the state's timer or the clip's
 * tag to pick the next state. A ledge walked off leads from Jump to a landing, by way of Fly if
 * the clip ends first. The leap from the bus goes from TakeOff through DashLongJump to
 * DashLanding.
 */
#include "battle/player/states/AirStates.h"

#include "actor/Actor.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/settings/BattleParamSettings.h"
#include "engine/physics/Rigidbody.h"

namespace Qel {

namespace {

// Measures the fall from where the player last stood, not from the highest point of the way. A
// fall of exactly the threshold still ends in Walk.
void Land(PlayerShared& player) {
  const float height = player.motion.lastStandingGroundPosition.y - player.motion.groundPosition.y;
  const bool isHard = height > BattleParams().player.groundCheck.fallToLandingDistanceThreshold;
  player.SetState(isHard ? PlayerStateId::Landing : PlayerStateId::Walk);
}

}  // namespace

void PlayerStateJump::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  owner.actor->SetTrigger(Actor::hash_trg_state_jump);
}

Vec3 PlayerStateJump::GetInitialForceDirection() const { return owner.object->Forward(); }

void PlayerStateJump::Decide(KeyInput&, float) {
  // Just after entry the clip's tag may not be set yet, and its absence would start a fall at
  // once.
  if (actionTimer < 0.25f) return;
  if (!owner.actor->IsTagJump()) return owner.States().fly.Begin();
  if (owner.motion.isLand) Land(owner);
}

void PlayerStateFly::Begin(LandingType landing) {
  // Stored before the change of state, since Decide reads it on touching the ground.
  landingType = landing;
  owner.SetState(State::Fly);
}

void PlayerStateFly::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  owner.actor->SetTrigger(Actor::hash_trg_state_fly);
}

void PlayerStateFly::Decide(KeyInput&, float) {
  if (!owner.motion.isLand) return;
  if (landingType == LandingType::DashLanding) return owner.SetState(State::DashLanding);
  Land(owner);
}

void PlayerStateLanding::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  owner.actor->SetTrigger(Actor::hash_trg_state_landing);
}

void PlayerStateLanding::Decide(KeyInput& key, float) {
  if (actionTimer >= 0.5f && !owner.actor->IsTagLanding()) ResumeMoving(key);
}

void PlayerStateDashLongJump::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  owner.actor->SetTrigger(Actor::hash_trg_state_dash_jump);
}

void PlayerStateDashLongJump::Decide(KeyInput&, float) {
  // Ground contact counts only once the player no longer rises: with gravity at 0.5 the jump goes
  // on, at 0.01 it ends.
  if (owner.motion.isLand && owner.motion.gravity <= 0.01f) owner.SetState(State::DashLanding);
}

void PlayerStateDashLanding::OnEnter(State previous) {
  PlayerState::OnEnter(previous);
  owner.actor->SetTrigger(Actor::hash_trg_state_dash_landing);
}

Vec3 PlayerStateDashLanding::GetInitialForceDirection() const { return owner.object->Forward(); }

void PlayerStateDashLanding::Decide(KeyInput& key, float) {
  if (actionTimer >= 0.75f && !owner.actor->IsTagDashLanding()) ResumeMoving(key);
}

void PlayerStateTakeOff::OnEnter(State previous) {
  constexpr float RoofHeight = 2;
  // Cleared before the base entry, as a zero set afterwards would wipe out whatever that gives
  // gravity. UpdateAction reads it to see whether the rise goes on.
  owner.motion.gravity = 0;
  PlayerState::OnEnter(previous);
  owner.rigidbody->SetPosition(owner.GetOwnerPosition() + Axis::Up * RoofHeight);
  owner.motion.isLand = false;
  owner.flag.isInvisible.SetValue(false);
  busYaw = ToEuler(owner.GetOwnerRotation()).y;
}

void PlayerStateTakeOff::OnExit(State) { owner.flag.isInvisible.SetValue(false); }

// The trigger takes the jump to the server.
void PlayerStateTakeOff::Decide(KeyInput& key, float) {
  if (owner.ActorRole() == ActorType::Local) key.trgBusTakeOff = owner.localTempKey.trgBusTakeOff = true;
}

void PlayerStateTakeOff::UpdateAction(const KeyInput& key, float deltaTime) {
  constexpr float LongestRise = 0.5f;
  constexpr float LeapSpeed = 2;
  PlayerState::UpdateAction(key, deltaTime);
  if (owner.cockpit && owner.ActorRole() == ActorType::Local) {
    owner.cockpit->lookPointEulerAngles = {0, busYaw};
    owner.cockpit->lookPoint->SetRotation(FromEuler({0, busYaw, 0}));
  }
  // Whichever comes first ends the rise: gravity at 0 after 0.2 s, or 0.5 s with gravity still
  // positive.
  if (actionTimer < LongestRise && owner.motion.gravity > 0) return;
  owner.motion.moveVelocity = owner.object->Forward() * LeapSpeed;
  owner.SetState(State::DashLongJump);
}

}  // namespace Qel
