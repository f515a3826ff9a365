/*
 * Works out the three matrices and the bounds once, in OnStart, and adds each submesh with each
 * matrix in Submit. An object that moves later is still drawn where it started.
 */
#include "render/scene/DrawBgSilhouetteMesh.h"

#include "engine/fields/Fields.h"
#include "engine/render/DrawList.h"
#include "engine/render/MeshRenderer.h"

namespace Qel {

const Registered<DrawBgSilhouetteMesh> registered;

void DrawBgSilhouetteMesh::Fields(FieldVisitor& f) {
  Renderer::Fields(f);
  f("material", material);
  f("meshFilter", meshFilter);
}

void DrawBgSilhouetteMesh::OnStart() {
  constexpr Vec3 Step{1, 0, 1};
  if (!meshFilter) meshFilter = object->Get<MeshRenderer>();
  if (!meshFilter || !meshFilter->mesh) return;
  mesh = meshFilter->mesh;
  const auto at = [this](const Vec3& offset) {
    return Compose(object->Position() + offset, object->Rotation(), object->WorldScale());
  };
  matrices = {at({}), at(Step), at(-Step)};
  bounds = mesh->LocalBounds().Transformed(matrices[0]);
  // The copies lie one step to either side, so the box grows by that step around the same centre:
  // extents of (2, 3, 2) become (3, 3, 3).
  bounds.extents += Step;
}

void DrawBgSilhouetteMesh::Submit(const CameraFrame&, DrawList& list) {
  if (!mesh || !material) return;
  for (size_t subMesh = 0; subMesh < mesh->SubMeshCount(); ++subMesh) {
    for (const Mat4& matrix : matrices) list.Add(*material, mesh->Stream(), mesh->SubMesh(subMesh), matrix);
  }
}

}  // namespace Qel
