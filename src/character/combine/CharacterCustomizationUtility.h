#pragma once

#include <memory>

#include "engine/render/SkinnedMeshRenderer.h"

namespace Qel {

// The result of one combine. The actor keeps it for as long as it shows the mesh.
struct CharacterCombineContext {
  // Takes the mesh and the atlases off the renderer and releases them. A second call does nothing.
  void Dispose();

  Ref<SkinnedMeshRenderer> targetRenderer;
  AssetRef<Mesh> combinedMesh;                        // its last sub-mesh spans the whole mesh, for the outline
  std::vector<AssetRef<Material>> materials;          // one for each of the other sub-meshes
  std::vector<AssetRef<Material>> combinedMaterials;  // the materials that use atlases
};

// What to combine, and where to put it. The caller keeps the models' templates loaded until the combine has ended.
struct CharacterCombineRequest {
  std::vector<Ref<SceneObject>> bodyPrefabs;
  std::vector<Ref<SceneObject>> weaponPrefabs;
  int skinWeightCount = 4;  // 2 or 4
  bool combineBlendShapes = true;
  Ref<SceneObject> rootBone;  // the actor's Character1_Reference
  Ref<SkinnedMeshRenderer> targetRenderer;
};

namespace CharacterCustomizationUtility {

// Turns part models into one skinned mesh on the actor's skeleton, over a few frames. The skeleton gets the parts'
// extra bones, and their spring bones, cloth bones and rotation constraints. See docs/characters.md. If it fails, the
// renderer stays as it was.
Task<std::shared_ptr<CharacterCombineContext>> CombineAsync(CharacterCombineRequest request);

}  // namespace CharacterCustomizationUtility
}  // namespace Qel
