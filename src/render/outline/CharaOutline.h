#pragma once

#include "engine/gpu/Material.h"
#include "engine/render/RenderPass.h"

namespace Qel {

// Draws characters a second time: an ink line around those on the layer OutlineLayers::CharacterOutline, and a
// silhouette of those that have no team outline. The lower quality levels leave it out.
class CharaOutline : public RendererFeature {
 public:
  void Fields(FieldVisitor& f) override;
  void AddRenderPasses(CameraFrame& frame) override;

  AssetRef<Material> outlineMaterial;  // pass 0 is the line, pass 1 the silhouette

 private:
  void Draw(CameraFrame& frame) const;
};

}  // namespace Qel
