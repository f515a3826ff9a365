#include "battle/player/roles/ReportedWay.h"

#include "battle/ai/bots/PlayerNavigator.h"
#include "battle/attack/ShotRay.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/session/StateBattle.h"
#include "core/helpers/Vectors.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"

namespace Qel {

namespace {

float LevelDistance(const Vec3& a, const Vec3& b) { return glm::distance(ToVector2XZ(a), ToVector2XZ(b)); }

// Also over a low wall, or under a bar.
bool IsWayFree(const Vec3& from, const Vec3& to, const SceneObject& player) {
  constexpr float Knee = 0.5f, Head = 1.5f;
  const QueryFilter stage(GroundLayers, player);
  return std::ranges::any_of(std::array{Knee, Head}, [&](float height) {
    const float top = std::max(from.y, to.y) + height;
    const Vec3 above{from.x, top, from.z}, beyond{to.x, top, to.z};
    return !Physics::Linecast(from + Axis::Up * Knee, above, stage) && !Physics::Linecast(above, beyond, stage) &&
           !Physics::Linecast(beyond, to + Axis::Up * Knee, stage);
  });
}

// Whether a body there would be in a wall or the ground.
bool IsInStage(const Vec3& feet, const SceneObject& player) {
  constexpr Vec3 Middle{0, 0.65f, 0}, HalfSize{0.15f, 0.35f, 0.15f};
  Ref<Collider> found[1];
  return !Physics::OverlapBox({feet + Middle, HalfSize, {}}, {GroundLayers, player}, found).empty();
}

// From the knee, as reported feet may be slightly in the ground.
bool IsAboveGround(const Vec3& feet, const SceneObject& player) {
  return bool(Physics::Raycast({feet + Axis::Up * 0.5f, -Axis::Up}, Physics::Unlimited, {GroundLayers, player}));
}

}  // namespace

ReportedWay::ReportedWay(PlayerServer& player) : player(player) {}
ReportedWay::~ReportedWay() = default;

void ReportedWay::BeginFrame(float deltaTime, bool isHeard) {
  constexpr float LongestStride = 3;  // the fastest dodge is below a metre
  constexpr float LongestLeap = 30;   // of any skill
  ReturnToGround();
  const Vec3 present = player.GetOwnerPosition();
  const float moved = glm::distance(previous, present);
  lift += present.y - previous.y;
  const bool isOnBus = player.GetState() == PlayerStateId::Invisible;
  if (isOnBus || moved > LongestLeap) {
    FollowServer();
  } else if (moved > LongestStride) {
    AllowJump(moved);  // a skill has put the player there, and will do so on the client
  }

  // A chase card speeds up only the client.
  const float chaseRate = 1 + player.statusEffects.Strongest(Game::Skill::Id::UpChaseSpeed);
  allowance.Earn({.seconds = deltaTime,
                  .isHeard = isHeard,
                  .isOnGround = player.motion.isLand,
                  .topSpeed = player.CurrentState()->TopSpeed() * chaseRate,
                  .moved = LevelDistance(previous, present)});
  if (isOnBus) allowance.Fill();
  detourAge += deltaTime;
}

void ReportedWay::EndFrame() { previous = player.GetOwnerPosition(); }

void ReportedWay::FollowServer() {
  const Vec3 present = player.GetOwnerPosition();
  allowance.Pay(LevelDistance(start, present), 0);
  start = present;
  lift = 0;
}

Vec3 ReportedWay::Follow(const Vec3& reported) {
  constexpr float MostDeviation = 5;  // one side begins a rush earlier, and is then up to 4.6 m ahead
  const Vec3 present = player.GetOwnerPosition();
  if (player.GetState() == PlayerStateId::Invisible) return present;  // the server drives the bus
  const float height = HeightWithoutClimbing(reported);
  const float highest = height + allowance.Climb();
  const float distance = glm::distance(start, reported);
  if (reported.y <= highest && allowance.IsJump(distance) && !IsInStage(reported, *player.object) &&
      IsAboveGround(reported, *player.object)) {
    allowance.PayJump(distance, reported.y - height);
    start = reported;
    detour.reset();
  } else {
    Vec3 next = Approach(reported, highest);
    if (IsInStage(next, *player.object)) next = present;
    allowance.Pay(LevelDistance(start, next), next.y - height);
    start = next;
  }
  lift = 0;
  // Some states, such as a dodge or a rush, don't follow any report. But they mustn't lead the figure far away.
  if (glm::distance(present, start) > MostDeviation) player.rigidbody->SetPosition(start);
  return start;
}

// Nobody stays in the air, since their figure falls. But it may have fallen off the edge on which they stand.
float ReportedWay::HeightWithoutClimbing(const Vec3& reported) const {
  const bool isNear = LevelDistance(start, reported) <= allowance.Reach() && reported.y <= start.y + allowance.Climb();
  const auto hasGround = [&] {
    return Physics::Linecast(reported + Axis::Up * 0.5f, reported - Axis::Up * 0.5f, {GroundLayers, *player.object});
  };
  return start.y + (lift < 0 && isNear && hasGround() ? 0 : lift);
}

Vec3 ReportedWay::Approach(const Vec3& reported, float highest) {
  const SceneObject& body = *player.object;
  const Vec3 present = player.GetOwnerPosition();
  if (!IsWayFree(start, reported, body) && !IsWayFree(present, reported, body)) return LeadAround(reported);
  detour.reset();

  const float distance = LevelDistance(start, reported);
  Vec3 next = distance > allowance.Reach() ? Lerp(start, reported, allowance.Reach() / distance) : reported;
  next.y = std::min(next.y, highest);
  return next == reported || IsWayFree(start, next, body) ? next : present;
}

Vec3 ReportedWay::LeadAround(const Vec3& reported) {
  constexpr float SearchInterval = 0.5f;
  constexpr float Stride = 1;
  const Vec3 present = player.GetOwnerPosition();
  if (!detour || detourAge >= SearchInterval) {
    if (!detour) detour = std::make_unique<PlayerNavigator>();
    detour->FindPath(present, reported);
    detourAge = 0;
  }
  if (detour->Update(present) != PlayerNavigator::Status::Walking) return present;
  const float left = std::clamp(allowance.Reach() - LevelDistance(start, present), 0.0f, Stride);
  const Vec3 next = MoveTowards(present, detour->GetWaypoint(), left);
  const RaycastHit ground = Physics::Raycast({next + Axis::Up * 1.5f, -Axis::Up}, 3, {GroundLayers, *player.object});
  return ground ? ground.point : next;
}

void ReportedWay::ReturnToGround() {
  if (player.motion.groundCollider && player.motion.isLand) lastStand = player.GetOwnerPosition();
  const bool isBelowGround = !player.motion.groundCollider && player.GetState() != PlayerStateId::Invisible;
  if (!isBelowGround || !lastStand || !player.battle->regulation.isOnline) return;
  player.rigidbody->SetPosition(*lastStand);
  previous = *lastStand;
  FollowServer();
}

}  // namespace Qel
