#pragma once

#include "engine/gpu/Mesh.h"
#include "engine/task/Task.h"

namespace Qel {

// One sub-mesh to copy into a combined mesh.
struct MeshCombineDescriptor {
  AssetRef<Mesh> mesh;
  size_t subMeshIndex = 0;
  size_t combinedSubMeshIndex = 0;    // the target sub-mesh; a combine uses 0 to n - 1 without gaps
  Rect texCoord0Rect{0, 0, 1, 1};     // its rectangle in an atlas; stored, but not applied
  std::vector<int> boneIndexMapping;  // for each of the mesh's bones, its index in the combined list
};

struct MeshCombineContext {
  int skinWeightsCount = 4;  // 2 or 4
  bool combineBlendShapes = true;
};

namespace NativeMeshUtility {

// Fills `targetMesh` with one sub-mesh for each group, and a last one that spans the whole mesh. Jobs do the
// copying. A failure leaves the target as it was.
Task<> CombineAsync(std::vector<MeshCombineDescriptor> descriptors, MeshCombineContext context,
                    AssetRef<Mesh> targetMesh);

}  // namespace NativeMeshUtility
}  // namespace Qel
