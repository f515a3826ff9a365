/*
 * Places decals from a ring of pooled objects and builds the mesh of each on the surface it hits.
 * AddDecal takes the next slot, fills it if it is empty, and then sets the pose, the sprite and
 * the mesh, in that order, since BuildDecal reads both the pose and the sprite.
 */
#include "render/decals/DecalManager.h"

#include "engine/fields/Fields.h"
#include "engine/physics/Collider.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Scene.h"
#include "render/decals/DecalBuilder.h"
#include "render/effects/EffectRandom.h"

namespace Qel {
namespace {

constexpr int FallbackPoolSize = 10;
constexpr float Lift = 0.01f;

const Registered<Decal, DecalManager> registered;

}  // namespace

void Decal::Fields(FieldVisitor& f) {
  f("tiles", tiles);
  f("maxAngle", maxAngle);
  f("pushDistance", pushDistance);
}

void Decal::SetMaterial(Game::StageMaterial material) {
  const Vec2Int grid = glm::max(tiles, 1);
  const int number = static_cast<int>(material);
  const bool hasPicture = number >= 0 && material < Game::StageMaterial::NumMaterials && number < grid.x * grid.y;
  const int tile = hasPicture ? number : 0;
  // Tiles count from the top left, while v grows upwards, so the row is flipped. In a sheet of 4
  // by 2, number 5 is column 1 of the lower row: u from 0.25 to 0.5, v from 0 to 0.5.
  const Vec2 corner(tile % grid.x, grid.y - 1 - tile / grid.x);
  sprite = Rect::MinMax(corner / Vec2(grid), (corner + 1.0f) / Vec2(grid));
}

void Decal::BuildDecal(const SceneObject* target) {
  DecalBuilder builder;
  builder.BuildDecalForObject(object->WorldToLocal(), target, maxAngle);
  defaultMesh = !builder.HasSurface();
  object->GetOrAdd<MeshRenderer>()->OwnMesh()->SetData(builder.Finish(sprite, pushDistance));
}

void DecalManager::Fields(FieldVisitor& f) {
  f("decalPrefab", decalPrefab);
  f("poolSize", poolSize);
}

void DecalManager::OnCreate() {
  // The pool must not be empty, because AddDecal takes the index modulo its size.
  pool.resize(poolSize < 1 ? FallbackPoolSize : poolSize);
  Scenes::I()->activeChanged.Add(this, &DecalManager::Reset);
}

void DecalManager::AddDecal(const RaycastHit& hit, const SceneObject* hitObject, Game::StageMaterial hitMaterial,
                            float positionVariationRange) {
  // Turns the backward axis onto the normal, so that forward points into the surface.
  AddDecal(hit.point, FromToRotation(-Axis::Forward, hit.normal), hitObject, hitMaterial, positionVariationRange);
}

void DecalManager::AddDecal(const Vec3& position, const Quat& rotation, const SceneObject* hitObject,
                            Game::StageMaterial hitMaterial, float positionVariationRange) {
  if (!decalPrefab) return;
  lastIndex = (lastIndex + 1) % static_cast<int>(pool.size());
  Ref<Decal>& decal = pool[lastIndex];
  if (!decal) decal = Instantiate(decalPrefab, object)->GetOrAdd<Decal>();

  const float angle = EffectRandom().Range(0.0f, 2 * Pi);
  const float distance = Lerp(-positionVariationRange, positionVariationRange, EffectRandom().Value());
  // The offset is in the decal's own axes, so the negative z lifts it off the surface.
  const Vec3 offset(distance * std::sin(angle), distance * std::cos(angle), -Lift);
  const Quat spin = AngleAxis(EffectRandom().Range(-180.0f, 180.0f), Axis::Forward);
  decal->object->SetPose(position + rotation * offset, rotation * spin);
  decal->object->SetActive(true);
  decal->SetMaterial(hitMaterial);
  decal->BuildDecal(hitObject);
}

void DecalManager::Reset() {
  for (const Ref<Decal>& decal : pool) {
    if (decal) decal->object->SetActive(false);
  }
  // The next decal goes into slot 0 again.
  lastIndex = -1;
}

}  // namespace Qel
