#include "battle/player/Reticle.h"

#include "battle/attack/ShotRay.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/player/PlayerShared.h"
#include "battle/weapons/Weapon.h"
#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"

namespace Qel::Reticle {

namespace {

// From beside the player, so that nothing between the camera and the player is aimed at.
Ray AimRay(const PlayerShared& player, const CockpitBattle& cockpit) {
  const Ray ray = cockpit.GetCameraRay();
  return {ray.At(glm::dot(player.CenterPosition() - ray.origin, ray.direction)), ray.direction};
}

ShotHit CastAim(const PlayerShared& player, const Ray& ray, float range) {
  return CastShot(ray.origin, ray.At(range),
                  ShotStopLayers | LayerMask::Of(Game::LayerPlayerHit, Game::LayerPlayer, Game::LayerObjectClient),
                  *player.object);
}

}  // namespace

Ref<AimTarget> Target(const PlayerShared& player) {
  const Ref<CockpitBattle> cockpit = player.cockpit.As<CockpitBattle>();
  const Weapon* weapon = player.status.CurrentWeapon();
  if (!cockpit || !weapon) return nullptr;
  const ShotHit hit = CastAim(player, AimRay(player, *cockpit), weapon->Range());
  return hit ? hit.collider->object->GetInParents<AimTarget>() : nullptr;
}

Ref<AimTarget> PreferredTarget(const PlayerShared& player) { return Target(player); }

std::optional<Vec3> LookAtPosition(const PlayerShared& player, float range) {
  const Ref<CockpitBattle> cockpit = player.cockpit.As<CockpitBattle>();
  if (!cockpit) return std::nullopt;
  const Ray ray = AimRay(player, *cockpit);
  const ShotHit hit = CastAim(player, ray, range);
  return hit ? hit.point : ray.At(range);
}

}  // namespace Qel::Reticle
