#pragma once

#include <optional>

#include "engine/gpu/Skin.h"
#include "engine/render/MeshRenderer.h"

namespace Qel {

// How many bones of a vertex count. Auto means all that the mesh has.
enum class SkinQuality { Auto = 0, OneBone = 1, TwoBones = 2, FourBones = 4 };

// Draws a mesh that follows bones and blend shapes, from its packed streams. The vertex shader does the skinning. The
// CPU applies the blend shapes, when their weights change. Nothing is computed for a mesh that no camera sees.
class SkinnedMeshRenderer : public MeshRenderer {
 public:
  void Fields(FieldVisitor& f) override;

  Bounds WorldBounds() const override;
  Sphere WorldSphere() const override;
  void Submit(const CameraFrame& frame, DrawList& list) override;

  // From 0 to 100. A shape that the mesh doesn't have is without effect.
  float BlendShapeWeight(size_t shape) const { return shape < blendShapeWeights.size() ? blendShapeWeights[shape] : 0; }
  void SetBlendShapeWeight(size_t shape, float weight);

  // The mesh as it is bent now, in its object's space, computed on the CPU.
  const std::vector<SurfaceVertex>& Bake();
  // Lets go of what it has made for its mesh. Call it after taking the mesh away, or the memory stays until the next
  // one.
  void ReleaseStreams();

  std::vector<Ref<SceneObject>> bones;  // one for each bind pose. What hangs on a missing one stays with the object
  Ref<SceneObject> rootBone;            // carries the bounds; empty: the object does
  std::optional<Bounds> localBounds;    // room for every pose; without: the mesh's, and half as much again
  SkinQuality quality = SkinQuality::Auto;

 private:
  std::pair<Bounds, Mat4> BoundsAndTheirSpace() const;
  void FollowMesh();
  void Prepare();
  void PoseBones();
  void ApplyBlendShapes();
  void ApplyBones();

  std::vector<float> blendShapeWeights;
  std::shared_ptr<const PackedMesh> source;  // what the fields below were made for
  Skin skin;
  VertexStream stream;
  std::vector<float> streamedWeights;  // the blend shapes in `stream`
  std::vector<SurfaceVertex> vertices;
  std::vector<SkinWeights> unpackedWeights;  // only for skinning on the CPU
  bool skinsInShader = false;
  int64_t preparedInRound = -1;
};

}  // namespace Qel
