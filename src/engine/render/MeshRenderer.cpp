/*
 * Adds a mesh to the draw list once for each material that is set, and derives the bounds for
 * culling from the same mesh and matrix.
 */
#include "engine/render/MeshRenderer.h"

#include "engine/fields/Fields.h"
#include "engine/render/DrawList.h"

namespace Qel {
namespace {

const Registered<MeshRenderer> registered;

}  // namespace

void MeshRenderer::Fields(FieldVisitor& f) {
  Renderer::Fields(f);
  f("mesh", mesh);
}

Bounds MeshRenderer::WorldBounds() const {
  return (mesh ? mesh->LocalBounds() : Bounds()).Transformed(object->LocalToWorld());
}

Sphere MeshRenderer::WorldSphere() const {
  return Sphere::Around(mesh ? mesh->LocalBounds() : Bounds(), object->LocalToWorld());
}

void MeshRenderer::Submit(const CameraFrame&, DrawList& list) {
  if (mesh) SubmitSubMeshes(list, mesh->Stream(), object->LocalToWorld());
}

void MeshRenderer::SubmitSubMeshes(DrawList& list, const VertexStream& stream, const Mat4& model,
                                   const Skin* skin) const {
  for (size_t i = 0; i < materials.size(); ++i) {
    // With two sub-meshes and three materials, material 2 draws sub-mesh 1 again.
    const IndexRange range = mesh->SubMesh(std::min(i, mesh->SubMeshCount() - 1));
    if (materials[i]) list.Add(*materials[i], stream, range, model, nullptr, skin);
  }
}

AssetRef<Mesh> MeshRenderer::OwnMesh() {
  // Comparing with the current mesh, not keeping a flag, means that a mesh assigned after an
  // earlier call is copied in its turn.
  if (!mesh || ownCopy != mesh.Get()) {
    mesh = mesh ? mesh->Copy() : MakeAsset<Mesh>();
    ownCopy = mesh.Get();
  }
  return mesh;
}

}  // namespace Qel
