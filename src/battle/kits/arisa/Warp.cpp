/*
 * Moves a player in one step past a target, on a level line from where she stands, and stops her
 * short of a wall behind it.
 */
#include "battle/kits/arisa/Warp.h"

#include "battle/attack/ShotRay.h"
#include "battle/player/PlayerShared.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "render/effects/EffectManager.h"

namespace Qel {

Vec3 WarpBehind(PlayerShared& player, const Vec3& target, float distance) {
  constexpr float WallGap = 0.5f;
  constexpr float LeastDistance = 0.1f;
  const Vec3 start = player.GetOwnerPosition();
  const Vec3 way = ProjectOnPlane(target - start, Axis::Up);
  const float length = glm::length(way);
  // Standing right on the target leaves no direction, so she goes the way she faces.
  const Vec3 direction = length > 0 ? way / length : player.GetOwnerRotation() * Axis::Forward;

  const RaycastHit wall = Physics::Raycast({player.HeadPosition(), direction}, length + distance + WallGap,
                                           {ObstacleLayers, *player.object});
  // With 5 m to the target and a distance of 2, a wall at 6 m leaves 0.5 m. A wall at 4 m, before
  // the target, leaves 0.1 m.
  if (wall) distance = wall.distance >= length ? wall.distance - length - WallGap : LeastDistance;
  const Vec3 destination = target + direction * distance;

  if (player.IsClient() && !player.IsPlayerClientAndLocalPlayer()) {
    EffectManager::I()->CreateEffect({.path = "Fx/fx_ch_sg_00/fx_sg_warp_line",
                                      .position = player.CenterPosition(),
                                      .rotation = LookRotation(destination - start),
                                      .scale = {1, 1, glm::distance(start, destination)}});
  }
  player.rigidbody->SetPosition(destination);
  player.rigidbody->velocity = player.motion.moveVelocity = {};
  return direction;
}

}  // namespace Qel
