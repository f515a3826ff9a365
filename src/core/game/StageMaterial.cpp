#include "core/game/StageMaterial.h"

#include "engine/fields/Fields.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsMaterial.h"

namespace Qel::Game {

StageMaterial StageMaterialOf(const Collider* collider) {
  constexpr std::string_view Prefix = "Stage_";
  if (!collider || !collider->material) return StageMaterial::Default;
  const std::string name = collider->material->Name();
  const std::string_view bare = std::string_view(name).substr(name.starts_with(Prefix) ? Prefix.size() : 0);
  return EnumNamed<StageMaterial>(bare).value_or(StageMaterial::Default);
}

}  // namespace Qel::Game
