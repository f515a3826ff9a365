#pragma once

#include <vector>

#include "core/Singleton.h"
#include "core/game/StageMaterial.h"
#include "engine/scene/Template.h"

namespace Qel {

struct RaycastHit;

// One bullet hole: a mesh that follows the surface inside its object's unit box. The object's MeshRenderer draws it.
class Decal : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // Picks the sprite for this kind of surface, or the first sprite if the sheet has none for it.
  void SetMaterial(Game::StageMaterial material);
  // Builds the decal on the mesh that `target` draws. It falls back to the collider, and then to a plain square.
  void BuildDecal(const SceneObject* target);

  bool defaultMesh = false;  // the last build fell back to the plain square

 private:
  Vec2Int tiles{1, 1};  // the columns and rows of its material's sheet, in the order of the stage materials
  float maxAngle = 90;
  float pushDistance = 0;
  Rect sprite{0, 0, 1, 1};
};

// A fixed pool of bullet holes, in which each new hole replaces the oldest. It is one of the global managers.
class DecalManager : public Singleton<DecalManager> {
 public:
  void Fields(FieldVisitor& f) override;

  // The hole lands up to `positionVariationRange` metres beside the point.
  void AddDecal(const RaycastHit& hit, const SceneObject* hitObject, Game::StageMaterial hitMaterial,
                float positionVariationRange);
  // `rotation` looks into the surface.
  void AddDecal(const Vec3& position, const Quat& rotation, const SceneObject* hitObject,
                Game::StageMaterial hitMaterial, float positionVariationRange);
  // Hides all holes. A change of the active scene does that too.
  void Reset();

 private:
  void OnCreate() override;

  AssetRef<Template> decalPrefab;
  int poolSize = 100;
  std::vector<Ref<Decal>> pool;  // a slot is filled when it is first used
  int lastIndex = -1;
};

}  // namespace Qel
