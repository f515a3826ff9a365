#pragma once

#include "engine/gpu/Mesh.h"
#include "engine/task/Task.h"

namespace Qel::MeshSimplificationUtility {

// Fills `targetMesh` with about `quality` (0 to 1) of the source's triangles, in the combined layout with two weights
// and without blend shapes. With `specialLastSubMesh`, the last sub-mesh of both spans the whole mesh. A job does all
// the work. A failure leaves the target as it was.
Task<> SimplifyAsync(AssetRef<Mesh> sourceMesh, float quality, AssetRef<Mesh> targetMesh, bool specialLastSubMesh);

}  // namespace Qel::MeshSimplificationUtility
