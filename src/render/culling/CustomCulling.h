#pragma once

#include <vector>

#include "engine/object/Event.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class CustomCullingContext;
class Renderer;

// Reports when its object crosses one of the distances from the main camera, comes into view or leaves it. Components
// with the same distances share one culling group. The first state is reported in the frame in which it is enabled.
class CustomCulling : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // Raises `onStateChanged` with this state.
  void ChangeState(int band, bool visible) { onStateChanged(band, visible); }

  float radius = 0.5f;
  std::vector<float> distances{100};  // ascending; read when it is enabled
  Vec3 offset;                        // of the sphere's centre, along the world's axes
  Event<int, bool> onStateChanged;    // the band (0 is the nearest), and whether it is in view

 private:
  friend class CustomCullingContext;

  void OnEnable() override;
  void OnDisable() override;

  Ref<CustomCullingContext> context;
  size_t indexInContext = 0;
};

// Sets rendering layers of a renderer by the band that the CustomCulling on its object reports.
class RenderingLayerLOD : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Renderer> targetRenderer;
  std::vector<uint32_t> renderingLayerMaskPerDistance;

 private:
  void OnStart() override;
  void Apply(int band, bool visible);
};

}  // namespace Qel
