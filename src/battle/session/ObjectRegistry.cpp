/*
 * Destroys ended bullets and drops the references that this empties, from the caller's list and
 * then from the id map.
 */
#include "battle/session/ObjectRegistry.h"

#include "battle/objects/Bullet.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

void ObjectRegistry::Sweep(std::vector<Ref<Bullet>>& bullets) {
  const size_t swept = std::erase_if(bullets, [](const Ref<Bullet>& bullet) {
    if (bullet && bullet->isDestroyed) DestroyNow(bullet->object);
    return !bullet;
  });
  // The map is searched only when a bullet has gone.
  if (swept > 0) std::erase_if(objects, [](const auto& entry) { return !entry.second; });
}

}  // namespace Qel
