#pragma once

#include "engine/navigation/PathMesh.h"
#include "engine/navigation/detail/Survey.h"

namespace Qel::Detail {

// Recast's part of the work; see BakePathMesh.
Survey SurveyColliders(const SceneObject& root, const PathMeshSettings& settings);

}  // namespace Qel::Detail
