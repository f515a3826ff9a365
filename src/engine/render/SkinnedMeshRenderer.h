#pragma once

#include <optional>

#include "engine/render/MeshRenderer.h"

namespace Qel {

// Draws a mesh that follows bones and blend shapes. It is bent on the processor, once a frame and only when it is
// seen: every shader can draw it, and its shadow and outlines cost no second skinning.
class SkinnedMeshRenderer : public MeshRenderer {
 public:
  void Fields(FieldVisitor& f) override;

  Bounds WorldBounds() const override;
  Sphere WorldSphere() const override;
  void Submit(const CameraFrame& frame, DrawList& list) override;

  // From 0 to 100. A shape that the mesh doesn't have is without effect.
  float BlendShapeWeight(size_t shape) const { return shape < blendShapeWeights.size() ? blendShapeWeights[shape] : 0; }
  void SetBlendShapeWeight(size_t shape, float weight);

  // The mesh as it is bent now, in its object's space.
  const std::vector<MeshVertex>& Bake();

  std::vector<Ref<SceneObject>> bones;  // one for each bind pose. What hangs on a missing one stays with the object
  Ref<SceneObject> rootBone;            // carries the bounds; empty: the object does
  std::optional<Bounds> localBounds;    // room for every pose; without: the mesh's, and half as much again

 private:
  std::pair<Bounds, Mat4> BoundsAndTheirSpace() const;
  void ApplyBlendShapes();
  void ApplyBones();

  std::vector<float> blendShapeWeights;
  std::shared_ptr<const MeshData> bakedFrom;
  std::vector<MeshVertex> vertices;
  std::vector<Mat4> boneMatrices;
  VertexStream stream;
  int64_t streamedInRound = -1;
};

}  // namespace Qel
