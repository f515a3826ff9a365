#pragma once

#include <string>
#include <vector>

#include "engine/gpu/Material.h"
#include "engine/gpu/Mesh.h"
#include "engine/render/RenderPass.h"

namespace Qel {

// Makes the driver compile the shaders of all loaded materials while the battle loads, not at their first use in a
// fight. Drivers compile a variant for each render state, kind of texture and vertex layout, so it draws a degenerate
// triangle with each material.
class ShaderWarmUp : public RendererFeature {
 public:
  void Fields(FieldVisitor& f) override;
  void AddRenderPasses(CameraFrame& frame) override;

 private:
  void OnCreate() override;
  void Execute(CameraFrame& frame);
  void Draw(CameraFrame& frame, const Material& material) const;
  void DrawFilters(CameraFrame& frame) const;

  // A full-screen shader with the keywords of one mix of post-processing effects.
  struct Filter {
    void Fields(FieldVisitor& f);

    AssetRef<Shader> shader;
    std::vector<std::string> keywords;
  };
  std::vector<Filter> filters;
  // Held, so that these are compiled although their files are loaded later, as those of a gang that joins late.
  std::vector<AssetRef<Material>> materials;

  // One triangle in each vertex layout.
  VertexStream meshTriangle;
  VertexStream skinnedTriangle;
  VertexStream streamTriangle;
  VertexStream interfaceTriangle;
  // Like those that sprites and canvases make in code.
  AssetRef<Material> spriteMaterial;
  AssetRef<Material> interfaceMaterial;

  std::vector<Ref<Material>> warmMaterials;
  int64_t warmVersion = -1;  // of the LoadedMaterials
  std::string warmDefines;   // the quality level changes them, and with them all shaders
  bool areFiltersWarm = false;
};

}  // namespace Qel
