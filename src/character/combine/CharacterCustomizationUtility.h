#pragma once

#include <memory>

#include "engine/render/SkinnedMeshRenderer.h"

namespace Qel {

// What one combine has made. The actor keeps it for as long as it shows the mesh.
struct CharacterCombineContext {
  // Takes the mesh and the atlases off the renderer and lets go of them. A second call does nothing.
  void Dispose();

  Ref<SkinnedMeshRenderer> targetRenderer;
  AssetRef<Mesh> combinedMesh;                        // its last sub-mesh spans the whole mesh, for the outline
  std::vector<AssetRef<Material>> materials;          // for the other sub-meshes
  std::vector<AssetRef<Material>> combinedMaterials;  // those of them that hold atlases
};

// What to combine, and where to put it. The caller keeps the models' templates loaded until the combine has ended.
struct CharacterCombineRequest {
  std::vector<Ref<SceneObject>> bodyModels;
  std::vector<Ref<SceneObject>> weaponModels;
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
