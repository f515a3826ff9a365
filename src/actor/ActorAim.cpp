// Actor: turns the upper body towards where the player aims.

#include "actor/Actor.h"
#include "actor/IActorOwner.h"
#include "core/helpers/Numbers.h"
#include "engine/frame/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/rig/AimIK.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

constexpr float MaxBotAimDegrees = 45;
constexpr float RemoteAimDistance = 50;

// The interpolation factors are shares for one frame at the target frame rate.
float InTargetFrames(float deltaTime) {
  // The default applies when there is no manager or its frame time isn't positive, so the divisor
  // is never 0. At a target of 1/60 s, a step of 1/30 s counts as 2 frames.
  const Ref<GameManager> manager = GameManager::I();
  return deltaTime / (manager && manager->TargetFrameTime() > 0 ? manager->TargetFrameTime() : 1 / 60.0f);
}

// A bot doesn't twist after a target beside it: it points straight ahead, at the same distance.
Vec3 BotAimPoint(const SceneObject& body, const Vec3& target) {
  // A target 60 degrees off and 10 units away becomes a point 10 units straight ahead; one at
  // exactly 45 degrees is kept.
  const Vec3 way = target - body.Position();
  if (Angle(way, body.Forward()) <= MaxBotAimDegrees) return target;
  return body.Position() + body.Forward() * glm::length(way);
}

}  // namespace

void Actor::InitIK() {
  if (aimIK) {
    aimIK->target = aimTargetTransform;
    // This has to come before UpdateAimIK, which returns at once while aimIKEnabled is false.
    UpdateAimIKEnabled();
  }
  UpdateAimIK(Time::Delta(), /*initialize=*/true);
}

void Actor::UpdateAimIKEnabled() {
  if (!aimIK) return;
  // UpdateAimIK reads this stored result, so a change of player or AimIKEnabledLOD counts only
  // after this method has run again.
  aimIKEnabled = player && AimIKEnabledLOD;
  aimIK->SetEnabled(aimIKEnabled);
}

void Actor::UpdateAimIK(float deltaTime, bool initialize) {
  if (!aimIK || !aimIKEnabled || !player) return;
  const ActorAim aim = player->GetActorAim();
  if (!aim.useAimIK) return;

  const ActorMotion motion = player->GetActorMotion();
  const bool isAiming = motion.state == ActorMotion::State::Aim || motion.isAttack || motion.isReloading;
  const float frames = InTargetFrames(deltaTime);
  if (!isAiming) {
    // The weight fades out over several steps, but on initialization the factor 1 takes it to 0 at
    // once.
    aimIK->weight = Lerp(aimIK->weight, 0.0f, initialize ? 1 : aimIKWeightReturnInterpolation * frames);
  } else if (MoveAimPoints(aim, deltaTime)) {
    aimIK->weight = Lerp(aimIK->weight, 1.0f, aimIKWeightInterpolation * frames);
  } else {
    // Without a reticle point the weight, the target and wasAiming all stay as they were, so the
    // next step that finds one still counts as the start of aiming.
    return;
  }
  // MoveAimPoints needs the value of the step before, so this is stored only after it has run.
  wasAiming = isAiming;
  const bool isAdjusted = !aim.isBot && player->HasCockpit();
  aimTargetTransform->SetPosition(
      (isAdjusted ? aimTargetControlLocalPlayerTransformAdjust : aimTargetControlTransform)->Position());
}

bool Actor::MoveAimPoints(const ActorAim& aim, float deltaTime) {
  const SceneObject& body = *player->ActorBody()->object;
  SceneObject& control = *aimTargetControlTransform;
  const float share = ShareOfStep(aimTargetMoveInterpolation, deltaTime);
  const auto approach = [&](const Vec3& target) {
    // The first step of aiming jumps straight to the target, and later ones cover only a share of
    // the way.
    control.SetPosition(Lerp(control.Position(), target, wasAiming ? share : 1));
  };

  if (aim.isBot) {
    // A bot without an attack target leaves the point where it is but still counts as aiming, so
    // the weight goes on rising.
    if (aim.attackTarget) approach(BotAimPoint(body, *aim.attackTarget));
  } else if (player->HasCockpit()) {
    const std::optional<Vec3> reticle = player->ReticleLookAtPosition();
    if (!reticle) return false;
    approach(*reticle);
    SceneObject& adjusted = *aimTargetControlLocalPlayerTransformAdjust;
    const Vec3 from = adjusted.Position();
    const Vec3 candidate = Lerp(from, GetAimTargetControlLocalPlayer(*reticle), share);
    // The adjusted point doesn't jump when aiming starts: it takes its share of the way, and no
    // more than aimTargetMoveTowardDelta units per second.
    adjusted.SetPosition(MoveTowards(from, candidate, aimTargetMoveTowardDelta * deltaTime));
  } else {
    approach(aim.centerPosition + aim.attackRotation * Axis::Forward * RemoteAimDistance);
  }
  return true;
}

void Actor::InitAimIK() {
  const std::optional<Vec3> reticle = aimIK && player ? player->ReticleLookAtPosition() : std::nullopt;
  if (!reticle) return;
  aimTargetControlTransform->SetPosition(*reticle);
  aimTargetControlLocalPlayerTransformAdjust->SetPosition(GetAimTargetControlLocalPlayer(*reticle));
}

// Turns the line from the body to the point by the adjustment angles and keeps its length. The
// pitch and yaw apply in the frame of that line, not of the world.
Vec3 Actor::GetAimTargetControlLocalPlayer(const Vec3& point) const {
  const ActorAim::Adjust adjust = player->GetActorAim().adjust;
  const Vec3 origin = player->ActorBody()->Position();
  const float distance = glm::length(point - origin);
  Vec3 angles = ToEuler(LookRotation(point - origin));
  if (distance < adjust.nearDistanceThreshold) {
    const float limit = std::abs(adjust.nearDistanceMaxDegree);
    // DeltaAngle makes the pitch signed before the clamp: with a limit of 30, a pitch of 350
    // becomes -10 and stays, where a plain clamp would give 30.
    angles.x = std::clamp(DeltaAngle(0, angles.x), -limit, limit);
  }
  return origin + FromEuler(angles) * (FromEuler({-adjust.pitch, adjust.yaw, 0}) * (Axis::Forward * distance));
}

}  // namespace Qel
