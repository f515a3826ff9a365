#pragma once

#include "engine/object/Service.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawList.h"
#include "engine/render/RenderPass.h"

namespace Qel {

// Draws the cameras, one after the other, and keeps what they share from frame to frame.
class RenderPipeline : public Service<RenderPipeline> {
 public:
  void RenderAll();
  // Not from within a pass. Both do nothing without a device.
  void Render(Camera& camera);
  // Counts up with each call of those two. Nothing moves within one round, so its cameras may share work.
  int64_t Round() const { return round; }

  // The built-in shader of this name with its defaults, kept until the end: for passes.
  Material& SharedMaterial(std::string_view shaderName);

  Event<Camera&> cameraBeginning;  // before it looks at anything
  // Set while something opaque hides the whole of the main camera's picture. That camera then draws only now and then,
  // which is enough to have its shaders compiled and its meshes uploaded before it is seen again.
  Ref<Object> cover;

 private:
  bool IsPictureNeeded(const Camera& camera) const;
  void RenderOne(Camera& camera);

  std::vector<Ref<Camera>> cameras;
  DrawList list;
  std::vector<QueuedPass> queued;
  TextMap<AssetRef<Material>> sharedMaterials;
  int64_t round = 0;
  bool rendering = false;
};

}  // namespace Qel
