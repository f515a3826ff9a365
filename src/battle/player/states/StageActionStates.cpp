/*
 * Carries a player over, under or up an obstacle. TryBegin enters the state, and OnEnter picks a
 * heading, sets the speed and holds the body. UpdateMove then moves it by speed or by the clip,
 * until Decide finds that the clip's tag has gone. OnExit has to undo what OnEnter did to the
 * rigidbody and colliders, or the next state would start with a held body.
 */
#include "battle/player/states/StageActionStates.h"

#include "actor/Actor.h"
#include "battle/player/PlayerActionChecker.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/settings/BattleParamSettings.h"
#include "core/helpers/Vectors.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Rigidbody.h"

namespace Qel {

namespace {

// Seconds before a missing clip tag may end the action. OnEnter only sets triggers or starts the
// approach, so the tag may not be there yet.
constexpr float ShortestStageAction = 0.75f;

bool IsSlowed(const PlayerShared& player) { return player.statusEffects.Has(Game::Skill::Id::DownMoveSpeed); }

// A body that hardly moves counts as running the way it faces.
Vec3 RunDirection(const PlayerShared& player) {
  return player.motion.MoveSpeed() >= 1 ? player.motion.MoveDirection() : player.GetOwnerRotation() * Axis::Forward;
}

Quat Heading(float yaw) { return FromEuler({0, yaw, 0}); }

// A smaller collider takes the place of the body's while it passes the obstacle.
void UseCollider(PlayerShared& player, Collider& smaller, bool on) {
  // Both switches hang on one flag, so the body is never left with both colliders or with neither.
  player.colliderActor->SetEnabled(!on);
  smaller.object->SetActive(on);
}

}  // namespace

bool StageActionState::TryBegin(bool isOffered, bool& keyTrigger) {
  if (!isOffered || !owner.CanSprint()) return false;
  keyTrigger = true;
  owner.SetState(id);
  return true;
}

// The normal points away from the wall, hence the minus sign. Running at yaw 0 with the wall at
// yaw 40, a curve value of 0.5 for 40 degrees gives 20. Without a checker or a normal, the running
// yaw stands.
float StageActionState::FaceWall(const Vec3& direction, const Curve& adjustRate) const {
  if (!owner.actionChecker || owner.actionChecker->wallNormal == Vec3()) return YawOf(direction);
  const Vec3 intoWall = -owner.actionChecker->wallNormal;
  return LerpAngle(YawOf(direction), YawOf(intoWall), adjustRate.Evaluate(Angle(direction, intoWall)));
}

void StageActionState::HoldBody(bool isSlow) {
  owner.rigidbody->isKinematic = isSlow;
  owner.rigidbody->frozenPosition.y = !isSlow;
}

void StageActionState::ReleaseBody() {
  owner.rigidbody->isKinematic = false;
  owner.rigidbody->frozenPosition.y = false;
  // ApplyVelocity may have gone on adding to gravity while the height was frozen. Left in place,
  // that sum would throw the body down on release.
  owner.motion.gravity = 0;
}

void StageActionState::ReleaseBody(Collider& smaller) {
  ReleaseBody();
  UseCollider(owner, smaller, /*on=*/false);
  // Clears moveVelocity too, as the next state's Move would otherwise turn it back into speed.
  if (isLowSpeed) owner.rigidbody->velocity = owner.motion.moveVelocity = {};
}

void StageActionState::UpdateMove(const KeyInput& key, float deltaTime) {
  isLowSpeed ? MoveMotionTransformDelta(deltaTime) : Move(key, deltaTime);
}

// --- Vaulting ---

void PlayerStateDashGetOver::OnEnter(State previous) {
  // The base call pushes nothing here, since ApplyInitialForce is overridden to be empty. Each
  // action works its force into moveVelocity itself.
  PlayerState::OnEnter(previous);
  const bool isClose = owner.actionChecker && owner.actionChecker->getOverShort;
  isLowSpeed = (isClose && owner.motion.MoveSpeed() <= 1) || IsSlowed(owner);
  const BattleParamSettings::Player& settings = BattleParams().player;
  targetRotationYaw = FaceWall(RunDirection(owner), isLowSpeed ? settings.getOverRotationAdjustRateLowSpeed
                                                               : settings.getOverRotationAdjustRate);
  // Turns the whole present speed into the new heading: a velocity of (3, 0, 4) and a force of (0,
  // 0, 2) give 7 forward.
  owner.motion.moveVelocity =
      Heading(targetRotationYaw) * (Vec3(0, 0, glm::length(owner.rigidbody->velocity)) + Action().force);

  HoldBody(isLowSpeed);
  if (!isLowSpeed) UseCollider(owner, *owner.colliderActorGetOver, /*on=*/true);
  owner.actor->SetGetOverType(isLowSpeed);
  owner.actor->SetTrigger(Actor::hash_trg_state_get_over);
}

void PlayerStateDashGetOver::OnExit(State) { ReleaseBody(*owner.colliderActorGetOver); }

void PlayerStateDashGetOver::Decide(KeyInput& key, float) {
  using Landing = PlayerStateFly::LandingType;
  // Losing the ground ends the vault at once, without waiting for the shortest time.
  if (owner.motion.isFlying.Value())
    return owner.States().fly.Begin(isLowSpeed ? Landing::Default : Landing::DashLanding);
  if (actionTimer >= ShortestStageAction && !owner.actor->IsTagDashGetOver()) ResumeMoving(key);
}

void PlayerStateDashGetOver::UpdateRotation(const KeyInput&, float deltaTime) {
  // The yaw was fixed on entry and is approached a little each frame: at 360 degrees per second, a
  // frame of 1/60 s turns at most 6.
  TurnTowards(targetRotationYaw, owner.CurrentActionRotateSpeed() * deltaTime);
}

// --- Sliding ---

void PlayerStateDashSliding::OnEnter(State previous) {
  constexpr float CrawlSpeed = 0.5f;
  PlayerState::OnEnter(previous);
  const bool isClose = owner.actionChecker && owner.actionChecker->slidingShort;
  isLowSpeed = (isClose && owner.motion.MoveSpeed() <= 2) || IsSlowed(owner);
  targetRotationYaw = FaceWall(RunDirection(owner), BattleParams().player.climbRotationAdjustRate);
  // A fast slide drops its old speed for the action's force along the present facing, and
  // UpdateRotation then leaves that facing alone.
  owner.motion.moveVelocity =
      isLowSpeed ? Heading(targetRotationYaw) * Vec3(0, 0, CrawlSpeed) : owner.GetOwnerRotation() * Action().force;

  HoldBody(isLowSpeed);
  UseCollider(owner, *owner.colliderActorSliding, /*on=*/true);
  owner.actor->SetSlidingType(isLowSpeed);
  owner.actor->SetTrigger(Actor::hash_trg_state_sliding);
}

void PlayerStateDashSliding::OnExit(State) { ReleaseBody(*owner.colliderActorSliding); }

void PlayerStateDashSliding::Decide(KeyInput& key, float) {
  if (actionTimer >= ShortestStageAction && !owner.actor->IsTagDashSliding()) ResumeMoving(key);
}

void PlayerStateDashSliding::UpdateRotation(const KeyInput&, float deltaTime) {
  constexpr float CrawlRotationSpeed = 720;
  if (isLowSpeed) TurnTowards(targetRotationYaw, CrawlRotationSpeed * deltaTime);
}

// --- Climbing ---

void PlayerStateDashClimb::OnEnter(State previous) {
  constexpr float LungeAcceleration = 300;
  PlayerState::OnEnter(previous);
  // Steps one and two only count down, the third holds the body and starts the clip, and from the
  // fourth on the clip moves it.
  approachSteps = 3;
  const Vec3 direction = RunDirection(owner);
  targetRotationYaw = FaceWall(direction, BattleParams().player.climbRotationAdjustRate);
  owner.motion.moveVelocity = Heading(targetRotationYaw) * (Vec3(0, 0, owner.motion.MoveSpeed()) + Action().force);
  // UpdateMove never calls Move, so moveVelocity doesn't drive the approach. The rigidbody's own
  // speed and this push do.
  owner.rigidbody->AddForce(direction * LungeAcceleration, ForceMode::Acceleration);
  HoldBody(false);
}

// No collider was swapped on entry, so the plain release is enough.
void PlayerStateDashClimb::OnExit(State) { ReleaseBody(); }

void PlayerStateDashClimb::Decide(KeyInput& key, float) {
  if (actionTimer >= ShortestStageAction && !owner.actor->IsTagDashClimb()) ResumeMoving(key);
}

void PlayerStateDashClimb::UpdateMove(const KeyInput&, float deltaTime) {
  constexpr float WallHeight = 3;
  if (approachSteps == 0) return MoveMotionTransformDelta(deltaTime);
  if (--approachSteps > 0) return;
  HoldBody(true);
  owner.actor->SetFloat(Actor::hash_value_climb_height, WallHeight);
  owner.actor->SetTrigger(Actor::hash_trg_state_climb);
}

void PlayerStateDashClimb::UpdateRotation(const KeyInput&, float deltaTime) {
  // A remote player turns to its synced rotation instead of the yaw worked out here on entry.
  const auto* remote = dynamic_cast<const PlayerClient*>(&owner);
  TurnTowards(remote ? ToEuler(remote->calcedSyncRotation).y : targetRotationYaw,
              owner.CurrentActionRotateSpeed() * deltaTime);
}

}  // namespace Qel
