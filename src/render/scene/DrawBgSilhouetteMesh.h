#pragma once

#include <array>

#include "engine/gpu/Mesh.h"
#include "engine/render/Renderer.h"

namespace Qel {

class MeshRenderer;

// Draws a mesh of the backdrop three times with one material: at its object's starting position, and one diagonal step
// to each side.
class DrawBgSilhouetteMesh : public Renderer {
 public:
  void Fields(FieldVisitor& f) override;
  Bounds WorldBounds() const override { return bounds; }
  void Submit(const CameraFrame& frame, DrawList& list) override;

  AssetRef<Material> material;
  Ref<MeshRenderer> meshFilter;  // has the mesh; empty: the one on its object

 private:
  void OnStart() override;

  AssetRef<Mesh> mesh;
  std::array<Mat4, 3> matrices;
  Bounds bounds;
};

}  // namespace Qel
