// Once a frame, after the players have acted, finds the ground under each of them.

#include "battle/attack/ShotRay.h"
#include "battle/player/PlayerShared.h"
#include "battle/settings/BattleParamSettings.h"
#include "engine/frame/Frame.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Search.h"

namespace Qel {

namespace {

RaycastHit GroundBelow(const PlayerShared& player, const Vec3& point) {
  return Physics::Raycast({point, -Axis::Up}, Physics::Unlimited, {GroundLayers, *player.object});
}

void CheckGround(PlayerShared& player) {
  if (!player.actionSettings) return;
  const BattleParamSettings::GroundCheck& limits = BattleParams().player.groundCheck;
  PlayerMotion& motion = player.motion;

  const RaycastHit below = GroundBelow(player, player.CenterPosition());
  // Only the local player looks ahead, so that it leans into a slope before it stands on it.
  const Vec3 ahead = player.CenterPosition() + player.object->Forward() * limits.frontCheckDistance;
  const RaycastHit front = player.ActorRole() == ActorType::Local ? GroundBelow(player, ahead) : below;

  motion.groundCollider = below.collider;
  motion.groundPosition = below.point;
  motion.groundNormal = below ? below.normal : Axis::Up;
  motion.groundFrontNormal = front ? front.normal : motion.groundNormal;
  motion.groundDistance = below.distance - player.CenterPositionOffset().y;
  motion.isOnSlope = motion.groundNormal.y < limits.slopeNormalThreshold;

  const bool nearSlope = motion.isOnSlope || motion.groundFrontNormal.y < limits.slopeNormalThreshold;
  const float landDistance = nearSlope ? limits.landSlopeDistanceThreshold : limits.landDistanceThreshold;
  // The body may rest on an edge that the ray misses. It then wants to fall fast, and yet doesn't move.
  constexpr float StuckFallSpeed = -6;
  const bool restsOnEdge = motion.gravity <= StuckFallSpeed && std::abs(player.rigidbody->velocity.y) <= 0.01f;
  motion.isLand = (below && motion.groundDistance <= landDistance) || restsOnEdge;
  motion.isFall = below && motion.groundDistance > limits.fallDistanceThreshold && !restsOnEdge;
}

const FramePass groundCheck(FrameStage::Simulation, "GroundCheckSystem",
                            [] { ForEachEnabled<PlayerShared>(&CheckGround); });

}  // namespace

}  // namespace Qel
