#pragma once

#include "engine/navigation/PathMesh.h"
#include "engine/navigation/detail/NavMeshLayers.h"

namespace Qel::Detail {

// Recast's part of the work; see BakePathMesh.
NavMeshLayers BuildNavMeshLayers(const SceneObject& root, const PathMeshSettings& settings);

}  // namespace Qel::Detail
