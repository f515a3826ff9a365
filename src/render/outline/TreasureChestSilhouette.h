#pragma once

#include <span>
#include <vector>

#include "core/Singleton.h"
#include "engine/gpu/Material.h"
#include "engine/gpu/Mesh.h"
#include "engine/render/RenderPass.h"

namespace Qel {

// The placements that TreasureChestSilhouette draws. It is one of the global managers, and clears them when the active
// scene changes.
class DrawInstancedMeshManager : public Singleton<DrawInstancedMeshManager> {
 public:
  struct MeshData {
    bool operator==(const MeshData&) const = default;

    Ref<Mesh> mesh;
    Ref<Material> material;
    float cullingDistance = 0;
    bool useBattleParamSettings = false;
  };

  // The placements that are drawn together. There are only a few entries, so a list serves as the dictionary.
  struct Entry {
    MeshData key;
    std::vector<Mat4> matrices;  // no two are equal
  };

  // All three do nothing without a manager.
  static std::span<const Entry> DrawMeshDataDict();
  static void AddDrawMeshData(const MeshData& key, const Mat4& matrix);
  static void RemoveDrawMeshData(const MeshData& key, const Mat4& matrix);

 private:
  void OnStart() override;

  std::vector<Entry> drawMeshDataDict;
};

// While it is enabled, TreasureChestSilhouette outlines this mesh at its object, also through walls. The material
// "Effects/ChestSilhouette.mat" fits.
class RegisterDrawInstancedMesh : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Registers again if its object has moved.
  void LateStep() override;
  // Takes the outline away for a time, whether or not this component is enabled then.
  void SetHidden(bool hidden);

  AssetRef<Mesh> mesh;
  AssetRef<Material> material;
  bool useBattleParamSettings = true;  // takes colour and width from the OutlineRules, and shows at any distance
  float cullingDistance = 200;

 private:
  void OnEnable() override;
  void OnDisable() override { DrawInstancedMeshManager::RemoveDrawMeshData(key, matrix); }

  DrawInstancedMeshManager::MeshData key;  // these two as they were registered
  Mat4 matrix;
  bool isHidden = false;
};

// Draws the last sub-mesh of every registered placement with the three passes of its material. Placements with the same
// mesh and material need one instanced draw per pass.
class TreasureChestSilhouette : public RendererFeature {
 public:
  void AddRenderPasses(CameraFrame& frame) override;

 private:
  void Execute(CameraFrame& frame);

  std::vector<Mat4> tempMatrixList;
  std::vector<Mat4> lineMatrices;
  PropertyBlock ruleLook;
};

}  // namespace Qel
