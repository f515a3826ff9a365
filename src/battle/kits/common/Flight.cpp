/*
 * Sweeps a ball along one step of a flight and reports where something other than the bullet's
 * owner stops it.
 */
#include "battle/kits/common/Flight.h"

#include <array>

#include "battle/attack/AimTarget.h"
#include "battle/attack/ShotRay.h"
#include "battle/objects/Bullet.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"

namespace Qel {

std::optional<Vec3> SweepProjectile(const Bullet& bullet, const Vec3& from, const Vec3& to, float radius) {
  const LayerMask layers =
      ShotStopLayers | LayerMask::Of(Game::LayerObjectServer, Game::LayerObjectClient, Game::LayerPlayerHit);
  const Ray ray{from, Normalized(to - from)};
  std::array<RaycastHit, 12> buffer;
  for (const RaycastHit& hit :
       Physics::SphereCastAll(ray, radius, glm::distance(from, to), {layers, *bullet.object}, buffer)) {
    const Ref<AimTarget> target = hit.collider->object->GetInParents<AimTarget>();
    // A collider with no AimTarget above it, such as the stage, stops the ball. The owner's own
    // colliders are passed over and the loop goes on to the next hit.
    if (!target || target->GetObjectId() != bullet.ownerId) return from + ray.direction * hit.distance;
  }
  return std::nullopt;
}

}  // namespace Qel
