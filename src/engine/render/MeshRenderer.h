#pragma once

#include "engine/gpu/Mesh.h"
#include "engine/render/Renderer.h"

namespace Qel {

struct Skin;

// Draws a mesh at its object. Material i draws sub-mesh i; further materials draw the last one again.
class MeshRenderer : public Renderer {
 public:
  void Fields(FieldVisitor& f) override;

  Bounds WorldBounds() const override;
  Sphere WorldSphere() const override;
  void Submit(const CameraFrame& frame, DrawList& list) override;

  // Returns a mesh that only this renderer uses. The first call replaces the shared mesh with a copy.
  AssetRef<Mesh> OwnMesh();

  AssetRef<Mesh> mesh;

 protected:
  void SubmitSubMeshes(DrawList& list, const VertexStream& stream, const Mat4& model, const Skin* skin = nullptr) const;

 private:
  Ref<Mesh> ownCopy;
};

}  // namespace Qel
