#pragma once

#include "engine/gpu/Texture.h"
#include "engine/render/RenderPass.h"

namespace Qel {

// Copies the colour and the depth of its object's camera into its own textures, after the opaque pass. Shaders get them
// as _CameraColorTexture and _CameraDepthTexture for the rest of that camera's frame.
class DepthBufferHooker : public RendererFeature {
 public:
  void Fields(FieldVisitor& f) override;
  void AddRenderPasses(CameraFrame& frame) override;

  // Both are empty until the camera has drawn.
  AssetRef<RenderTexture> ColorBuffer() const { return colorBuffer; }
  AssetRef<RenderTexture> DepthBuffer() const { return depthBuffer; }

 private:
  void AddCommand(CameraFrame& frame);

  bool enable = true;  // if not, shaders get the camera's own depth texture
  AssetRef<RenderTexture> colorBuffer;
  AssetRef<RenderTexture> depthBuffer;
};

}  // namespace Qel
