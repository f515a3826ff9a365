/*
 * Casts a shot's ray, picks the first hit that isn't the shooter's own, and tells what was struck.
 */
#include "battle/attack/ShotRay.h"

#include <array>

#include "battle/protocol/NetworkShared.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

bool ShotHit::IsOnStage() const { return collider && ShotStopLayers.Contains(collider->object->Layer()); }

Game::StageMaterial ShotHit::Material() const { return Game::StageMaterialOf(collider.Get()); }

ShotHit CastShot(const Vec3& from, const Vec3& to, LayerMask layers, const SceneObject& shooter) {
  const Ref<NetworkShared> self = shooter.GetInParents<NetworkShared>();
  std::array<RaycastHit, 16> buffer;
  const Ray ray{from, Normalized(to - from)};
  for (const RaycastHit& hit : Physics::RaycastAll(ray, glm::distance(from, to), {layers, shooter}, buffer)) {
    const Ref<NetworkShared> other = hit.collider->object->GetInParents<NetworkShared>();
    // Compares ids and not references, because separate objects can stand for the same player. A
    // hit without an id, such as a wall, always counts.
    if (!self || !other || other->GetObjectId() != self->GetObjectId()) return {hit};
  }
  return {};
}

}  // namespace Qel
