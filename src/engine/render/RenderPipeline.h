#pragma once

#include "engine/object/Service.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawList.h"

namespace Qel {

// Draws the cameras, one after the other, and keeps what they share from frame to frame.
class RenderPipeline : public Service<RenderPipeline> {
 public:
  void RenderAll();
  // Does nothing without a device. Not from within a pass.
  void Render(Camera& camera);

  // The built-in shader of this name with its defaults, kept until the end: for passes.
  Material& SharedMaterial(std::string_view shaderName);

  Event<Camera&> cameraBeginning;  // before it looks at anything

 private:
  std::vector<Ref<Camera>> cameras;
  DrawList list;
  TextMap<AssetRef<Material>> sharedMaterials;
  bool rendering = false;
};

}  // namespace Qel
