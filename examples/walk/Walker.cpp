/*
 * Each fixed step looks for ground, bends the wanted velocity along walls, chooses a state, and
 * then runs, strafes or drifts by setting the body's velocity. Each frame passes that velocity on
 * to the animator and times the shots. PushOver leaves this loop: from Limp on, FixedStep does
 * nothing, and FrameStep calls Lie and then GetUp until the figure stands again. State changes go
 * through Enter, which keeps triggers, legs and gaze in step. Comparisons with Limp rely on the
 * order of the states, with those on foot before it.
 */
#include "examples/walk/Walker.h"

#include "engine/animation/Animator.h"
#include "engine/frame/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/rig/FootIK.h"
#include "engine/rig/Ragdoll.h"
#include "examples/walk/Gaze.h"
#include "examples/walk/Gun.h"
#include "examples/walk/Town.h"

namespace Qel {
namespace {

constexpr float StrafeSpeed = 2;
constexpr float StandingSpeed = 0.1f;
constexpr float Acceleration = 14;
constexpr float AirAcceleration = 8;
constexpr float TurnQuickness = 9;
constexpr float FastestTurn = 420;
constexpr float LeanSeconds = 0.12f;
constexpr float ShotSeconds = 0.55f;

// A ball that feels for walls, a little smaller than the capsule's lower end.
constexpr float FeelerHeight = 0.65f;
constexpr float FeelerRadius = 0.27f;
constexpr float FeelerReach = 0.45f;
constexpr float LeastGlide = 0.2f;  // of the wanted speed

constexpr float KneeHeight = 0.4f;
constexpr float LegQuickness = 14;
constexpr float LandingSeconds = 0.25f;

constexpr float TossSpeed = 2.5f;
constexpr float LyingSeconds = 2;
constexpr float GatheringSeconds = 0.35f;  // from the ragdoll's pose to the first one of getting up
constexpr std::string_view Hips = "Character1_Hips";
constexpr std::string_view Chest = "Character1_Spine";
constexpr std::string_view Head = "Character1_Head";

constexpr AnimatorName MoveFront = "blend_move_front";
constexpr AnimatorName MoveSide = "blend_move_side";
constexpr AnimatorName MoveTurn = "blend_move_turn";
constexpr AnimatorName LegsMode = "int_lower_blend_type";
constexpr AnimatorName Fire = "trg_fire";
constexpr int StrafingLegs = 2;
// By Walker::State, for those on foot.
constexpr AnimatorName StateTriggers[] = {"trg_state_idle", "trg_state_walk", "trg_state_dash",
                                          "trg_state_aim",  "trg_state_fly",  "trg_state_landing"};

const Registered<Walker> registered;

Vec3 Level(const Vec3& v) { return {v.x, 0, v.z}; }

}  // namespace

void Walker::OnCreate() {
  body = object->Get<Rigidbody>();
  ragdoll = object->Get<Ragdoll>();
  gaze = object->Get<Gaze>();
  animator = object->GetInChildren<Animator>();
  // The gun sits on the animator's own object, where the clip's event reaches it, and finds the
  // Gaze among its parents.
  animator->object->Add<Gun>();
}

void Walker::Enter(State next) {
  // FixedStep calls this in every step, so only a real change may restart the clock and set a
  // trigger.
  if (std::exchange(state, next) == next) return;
  secondsInState = 0;
  // A trigger that the animator has not used yet would otherwise still fire after the state has
  // moved on.
  for (const AnimatorName trigger : StateTriggers) animator->ResetTrigger(trigger);
  // Limp and GetUp have no entry in StateTriggers, so the test also keeps the index in range.
  if (state < State::Limp) animator->SetTrigger(StateTriggers[static_cast<size_t>(state)]);
  animator->SetInteger(LegsMode, state == State::Aim ? StrafingLegs : 0);
  gaze->isAiming = state == State::Aim;
  gaze->isAwake = state < State::Limp;
}

// --- On foot ---

void Walker::FixedStep() {
  if (state >= State::Limp) return;
  const RaycastHit ground = FindGround();
  // On the ground the velocity below sets the height, and gravity would pull against it.
  body->useGravity = !ground;
  const Vec3 way = OpenWay();
  Enter(ground ? StateOnFoot(way) : State::Fall);
  if (!ground) return Drift();

  const Vec3 level = state == State::Aim ? Strafe(way) : Run(way);
  // This keeps the velocity in the ground's plane. With a normal of (0, 0.8, -0.6) and 3 metres a
  // second along z, it climbs at 1.8 / 0.8 = 2.25. FindGround gives no normal with a y of 0.6 or
  // less, so the division holds.
  const float alongSlope = -glm::dot(level, ground.normal) / ground.normal.y;
  body->velocity = level + Axis::Up * (alongSlope + (ground.point.y - body->Position().y) * LegQuickness);
}

void Walker::FrameStep() {
  secondsInState += Time::Delta();
  if (state == State::Limp) return Lie();
  if (state == State::GetUp) return GetUp();

  // Turns the world's velocity into the body's space, where z is ahead and x is to the side.
  const Vec3 velocity = glm::conjugate(object->Rotation()) * body->velocity;
  animator->SetFloat(MoveFront, velocity.z);
  animator->SetFloat(MoveSide, velocity.x);
  animator->SetFloat(MoveTurn, turnSpeed, LeanSeconds, Time::Delta());
  KeepFiring();
}

// This only starts the clip. The shot is an event of that.
void Walker::KeepFiring() {
  // Without aim or target the wait starts afresh, so a new target is first fired at after 0.55
  // seconds.
  secondsToShot = state == State::Aim && gaze->Target() ? secondsToShot - Time::Delta() : ShotSeconds;
  if (secondsToShot > 0) return;
  secondsToShot = ShotSeconds;
  animator->SetTrigger(Fire);
}

Walker::State Walker::StateOnFoot(const Vec3& way) const {
  // Touching ground after a fall leads to Land first, which then holds for a quarter of a second.
  if (state == State::Fall || (state == State::Land && secondsInState < LandingSeconds)) return State::Land;
  const float speed = glm::length(Level(body->velocity));
  // Aiming begins only below 3.1 metres a second; until then Run brakes a dash towards
  // StrafeSpeed. Once begun, it lasts as long as it is wanted.
  if (wantsToAim && (state == State::Aim || speed < WalkSpeed + StandingSpeed)) return State::Aim;
  if (speed > (WalkSpeed + DashSpeed) / 2) return State::Dash;
  return speed > StandingSpeed || way != Vec3() ? State::Walk : State::Idle;
}

RaycastHit Walker::FindGround() const {
  constexpr float SteepestNormal = 0.6f;
  // On foot the ray reaches 0.4 below the feet, so a step down is no fall. In a fall it reaches
  // only as far as this step will drop, so the body isn't caught early.
  const float below = state == State::Fall ? -body->velocity.y * Time::Delta() : KneeHeight;
  const Ray down{body->Position() + Axis::Up * KneeHeight, -Axis::Up};
  const RaycastHit hit = Physics::Raycast(down, KneeHeight + below, {Town::Ground, *object});
  // Ground steeper than about 53 degrees doesn't count.
  return hit.normal.y > SteepestNormal ? hit : RaycastHit{};
}

Vec3 Walker::OpenWay() const {
  const auto wallTowards = [this](const Vec3& way) {
    const Ray ray{body->Position() + Axis::Up * FeelerHeight, way};
    return Physics::SphereCast(ray, FeelerRadius, FeelerReach, {Town::Ground, *object});
  };
  const RaycastHit wall = wallTowards(wantedVelocity);
  if (!wall) return wantedVelocity;
  const Vec3 along = ProjectOnPlane(wantedVelocity, Normalized(Level(wall.normal)));
  // At a wanted 3 metres a second, less than 0.6 along the wall means that it heads almost
  // straight in, and it stops.
  if (glm::length(along) < LeastGlide * glm::length(wantedVelocity)) return {};
  const RaycastHit next = wallTowards(along);
  // A second hit makes a corner only if it is another collider that also faces the wanted way; the
  // same wall found again doesn't stop the glide.
  return next && glm::dot(next.normal, wantedVelocity) < 0 && next.collider != wall.collider ? Vec3() : along;
}

// Always straight ahead, as the clips go, and slower in a sharp turn.
Vec3 Walker::Run(const Vec3& way) {
  const Vec3 ahead = TurnTowards(way) * Axis::Forward;
  const float fastest = state == State::Land ? 0 : wantsToAim ? StrafeSpeed : TopSpeed;
  // Only the part of the way that lies ahead counts: 60 degrees off, 6 becomes 3, and from 90
  // degrees on it brakes to a halt while turning.
  const float wanted = std::clamp(glm::dot(way, ahead), 0.0f, fastest);
  return ahead * MoveTowards(glm::length(Level(body->velocity)), wanted, Acceleration * Time::Delta());
}

Vec3 Walker::Strafe(const Vec3& way) {
  const Ref<SceneObject> target = gaze->Target();
  TurnTowards(target ? Level(target->Position() - body->Position()) : wantedVelocity);
  // Starting from zero, this caps the length at StrafeSpeed and keeps the direction.
  const Vec3 wanted = MoveTowards(Vec3(), way, StrafeSpeed);
  return MoveTowards(Level(body->velocity), wanted, Acceleration * Time::Delta());
}

// Enough to get off two edges that the capsule has come to rest on, with no ground below the feet.
void Walker::Drift() {
  if (wantedVelocity == Vec3()) return;
  const Vec3 level = MoveTowards(Level(body->velocity), wantedVelocity, AirAcceleration * Time::Delta());
  body->velocity = level + Axis::Up * body->velocity.y;
}

Quat Walker::TurnTowards(const Vec3& direction) {
  const float angle = direction == Vec3() ? 0 : SignedAngle(body->Rotation() * Axis::Forward, direction, Axis::Up);
  // The turn slows as it nears its goal: 10 degrees off gives 90 a second, and from about 47
  // degrees on the limit of 420 holds.
  turnSpeed = std::clamp(angle * TurnQuickness, -FastestTurn, FastestTurn);
  const Quat next = AngleAxis(turnSpeed * Time::Delta(), Axis::Up) * body->Rotation();
  body->MoveRotation(next);
  return next;
}

// --- Down ---

void Walker::PushOver(const Vec3& velocity) {
  if (state >= State::Limp) return;
  Enter(State::Limp);
  ragdoll->Begin(velocity + Axis::Up * TossSpeed);
  for (const std::string_view bone : {Chest, Head}) ragdoll->BodyOf(bone)->velocity += velocity / 2.0f;
  animator->SetEnabled(false);
  animator->object->Get<FootIK>()->weight = 0;
  // Until GetUp undoes this and the next line, the body doesn't respond to forces, and Lie can
  // place it under the hips.
  body->isKinematic = true;
  object->Get<Collider>()->SetEnabled(false);
}

// The object stays on the ground below the hips, for the camera and the followers.
void Walker::Lie() {
  const Ray down{ragdoll->BodyOf(Hips)->object->Position(), -Axis::Up};
  if (const RaycastHit ground = Physics::Raycast(down, Physics::Unlimited, {Town::Ground, *object})) {
    body->SetPosition(ground.point);
  }
  if (secondsInState > LyingSeconds) BeginGettingUp();
}

// The clip begins on the back, with the feet ahead.
void Walker::BeginGettingUp() {
  Enter(State::GetUp);
  body->SetRotation(LookRotation(Level(ragdoll->BodyOf(Hips)->Position() - ragdoll->BodyOf(Head)->Position())));
  ragdoll->Freeze();
  animator->SetEnabled(true);
  animator->Play("respawn");
  // The clip waits on its first pose while GetUp blends the ragdoll into it.
  animator->speed = 0;
}

void Walker::GetUp() {
  const float gathered = glm::smoothstep(0.0f, GatheringSeconds, secondsInState);
  ragdoll->weight = 1 - gathered;
  animator->object->Get<FootIK>()->weight = gathered;
  if (gathered < 1) return;

  ragdoll->End();
  animator->speed = 1;
  // The body stays kinematic and the collider off until the animator has come to a state tagged
  // idle.
  if (!animator->CurrentState().IsTag("idle")) return;
  body->isKinematic = false;
  object->Get<Collider>()->SetEnabled(true);
  Enter(State::Idle);
}

}  // namespace Qel
