#pragma once

#include "engine/gpu/Material.h"
#include "engine/render/RenderPass.h"

namespace Qel {

class Camera;

// Draws characters a second time: an ink line around those on the layer OutlineLayers::CharacterOutline, and a
// silhouette of those that have no team outline. The lower quality levels skip it.
class CharaOutline : public RendererFeature {
 public:
  void Fields(FieldVisitor& f) override;
  void AddRenderPasses(CameraFrame& frame) override;

  AssetRef<Material> outlineMaterial;  // pass 0 is the line, pass 1 the silhouette

 private:
  void Execute(CameraFrame& frame) const;
};

// Passes a camera's field of view to the shader of CharaOutline, as _Camera_FOV, so that the line keeps its width.
class SetCameraFovForCharaOutline : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Camera> camera;  // empty: the one on its object
  float cameraFovOffset = 0;

 private:
  void OnStart() override;
  void OnCameraBeginning(Camera& beginning);

  float preCameraFov = 0;
};

}  // namespace Qel
