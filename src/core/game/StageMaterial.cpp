/*
 * Finds the surface by the file name of the collider's physics material.
 */
#include "core/game/StageMaterial.h"

#include "engine/fields/Fields.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsMaterial.h"

namespace Qel::Game {

StageMaterial StageMaterialOf(const Collider* collider) {
  constexpr std::string_view Prefix = "Stage_";
  if (!collider || !collider->material) return StageMaterial::Default;
  // Every footstep asks, so this makes no string.
  std::string_view name = collider->material->Path();
  // "Materials/Stage_Wood.mat" ends up as "Wood". Without a slash, npos + 1 is 0 and nothing is
  // cut; without a dot, substr keeps the whole name.
  name.remove_prefix(name.rfind('/') + 1);
  name = name.substr(0, name.rfind('.'));
  if (name.starts_with(Prefix)) name.remove_prefix(Prefix.size());
  return EnumNamed<StageMaterial>(name).value_or(StageMaterial::Default);
}

}  // namespace Qel::Game
