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

// In metres. With 150 ms of delay, a third of the datagrams lost and stalls of two seconds, an honest player is never
// held back for more than a moment. A runner gets it back but slowly, or would be faster than the others.
constexpr float Reserve = 3;
constexpr float ReserveGain = 0.5f;   // a second, while standing
constexpr float CatchUpRate = 1.02f;  // of the own speed

// A player who isn't heard of may run all the time, for as long as a stall lasts.
constexpr float UsualGap = 0.25f;
constexpr float RunningSpeed = 8;
constexpr float LongestReach = 20;
constexpr float LongestClimb = 6;  // two walls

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

}  // namespace

ReportedWay::ReportedWay(PlayerServer& player) : player(player) {}
ReportedWay::~ReportedWay() = default;

void ReportedWay::BeginFrame(float deltaTime) {
  ReturnToGround();
  const Vec3 present = player.GetOwnerPosition();
  const float moved = LevelDistance(previous, present);
  if (moved > Reserve) AllowJump(Reserve);  // a skill has put the player there, and will do so on the client

  silence += deltaTime;
  const bool isSilent = silence > UsualGap;
  // A chase card speeds up only the client.
  const float ownSpeed =
      player.motion.MoveSpeed() * (1 + player.statusEffects.Strongest(Game::Skill::Id::UpChaseSpeed));
  const float stride = ownSpeed * CatchUpRate * deltaTime;
  const float least = (isSilent ? RunningSpeed : ReserveGain) * deltaTime;
  const float rise = present.y - previous.y;  // or a fall: nobody stays in the air
  const bool isOnBus = player.GetState() == PlayerStateId::Invisible;
  const auto grow = [&](float& limit, float metres, float most) {
    limit = isOnBus ? LongestReach : std::min(limit + metres, most);
  };
  grow(reach, std::max({moved, stride, least}), LongestReach);
  grow(climb, player.motion.isLand ? std::max(rise, least) : rise, LongestClimb);

  if (!IsDistanceLess(start, present, LongestReach)) start = present;
  detourAge += deltaTime;
  jumpTime -= deltaTime;
}

void ReportedWay::EndFrame() {
  previous = player.GetOwnerPosition();
  if (silence > 0) return;
  // A detour uses up what a stall has brought, and saves nothing.
  const float most = detour ? std::max(saved, Reserve) : Reserve;
  saved = reach = std::clamp(reach - LevelDistance(start, previous), 0.0f, most);
  climb = std::clamp(climb - (previous.y - start.y), 0.0f, Reserve);
  start = previous;
}

Vec3 ReportedWay::Follow(const Vec3& reported) {
  silence = 0;
  if (jumpTime > 0 && LevelDistance(start, reported) > reach && IsDistanceLess(jumpStart, reported, jumpDistance)) {
    constexpr float LateReports = 0.3f;  // from before the jump
    jumpTime = std::min(jumpTime, LateReports);
    start = reported;
    return reported;
  }
  const SceneObject& body = *player.object;
  const Vec3 present = player.GetOwnerPosition();
  if (!IsWayFree(start, reported, body) && !IsWayFree(present, reported, body)) return LeadAround(reported);
  detour.reset();

  const float distance = LevelDistance(start, reported);
  Vec3 next = distance > reach ? Lerp(start, reported, reach / distance) : reported;
  next.y = std::min(next.y, start.y + climb);
  return next == reported || IsWayFree(start, next, body) ? next : present;
}

Vec3 ReportedWay::LeadAround(const Vec3& reported) {
  constexpr float SearchInterval = 0.5f;
  constexpr float Stride = 1;
  const Vec3 present = player.GetOwnerPosition();
  if (!detour || detourAge >= SearchInterval) {
    if (!detour) {
      detour = std::make_unique<PlayerNavigator>();
      saved = reach;
    }
    detour->FindPath(present, reported);
    detourAge = 0;
  }
  if (detour->Update(present) != PlayerNavigator::Status::Walking) return present;
  const float left = std::clamp(reach - LevelDistance(start, present), 0.0f, Stride);
  const Vec3 next = MoveTowards(present, detour->GetWaypoint(), left);
  const RaycastHit ground = Physics::Raycast({next + Axis::Up * 1.5f, -Axis::Up}, 3, {GroundLayers, *player.object});
  return ground ? ground.point : next;
}

void ReportedWay::AllowJump(float distance) {
  constexpr float LongestDelay = 2;
  constexpr float WalkMeanwhile = 3;
  jumpStart = player.GetOwnerPosition();
  jumpDistance = distance + WalkMeanwhile;
  jumpTime = LongestDelay;
}

void ReportedWay::ReturnToGround() {
  if (player.motion.isLand) lastStand = player.GetOwnerPosition();
  const bool isBelowGround = !player.motion.groundCollider && player.GetState() != PlayerStateId::Invisible;
  if (isBelowGround && lastStand && player.battle->regulation.isOnline) player.rigidbody->SetPosition(*lastStand);
}

}  // namespace Qel
