#pragma once

#include <vector>

#include "engine/gpu/Material.h"
#include "engine/gpu/Mesh.h"
#include "engine/render/RenderPass.h"

namespace Qel {

// While it is enabled, TreasureChestSilhouette outlines this mesh at its object, also through walls. The material
// "Effects/ChestSilhouette.mat" fits.
class RegisterDrawInstancedMesh : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  AssetRef<Mesh> mesh;
  AssetRef<Material> material;
  bool useBattleParamSettings = true;  // takes colour and width from the OutlineRules, and shows at any distance
  float cullingDistance = 200;
};

// Draws the last sub-mesh of every RegisterDrawInstancedMesh with the three passes of its material. All that share
// mesh and material are one instanced draw for each pass.
class TreasureChestSilhouette : public RendererFeature {
 public:
  void AddRenderPasses(CameraFrame& frame) override;

 private:
  struct Batch {
    Ref<Mesh> mesh;
    Ref<Material> material;
    bool usesRules;
    std::vector<Mat4> matrices;
  };

  void Collect(const CameraFrame& frame);
  void Draw(CameraFrame& frame);

  std::vector<Batch> batches;
  PropertyBlock ruleLook;
};

}  // namespace Qel
