#pragma once

#include "engine/gpu/Mesh.h"
#include "engine/task/Task.h"

namespace Qel {

// One sub-mesh to copy into a combined mesh.
struct MeshCombineDescriptor {
  AssetRef<Mesh> mesh;
  size_t subMeshIndex = 0;
  size_t combinedSubMeshIndex = 0;    // those of one combine are 0 to n - 1
  Rect texCoord0Rect{0, 0, 1, 1};     // its place in an atlas. It is carried, but not applied
  std::vector<int> boneIndexMapping;  // for each of the mesh's bones, its index in the combined list
};

struct MeshCombineContext {
  int skinWeightsCount = 4;  // 2 or 4
  bool combineBlendShapes = true;
};

namespace NativeMeshUtility {

// Replaces what `targetMesh` holds: one sub-mesh for each group, and a last one that spans the whole mesh. Jobs do the
// copying. A failure leaves the target as it was.
Task<> CombineAsync(std::vector<MeshCombineDescriptor> descriptors, MeshCombineContext context,
                    AssetRef<Mesh> targetMesh);

}  // namespace NativeMeshUtility
}  // namespace Qel
