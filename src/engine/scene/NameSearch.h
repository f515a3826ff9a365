#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// The first active object of this name in any scene, depth first. "Panel/Title" is a "Title" directly below a "Panel".
// It walks all objects, so keep what it returns.
Ref<SceneObject> FindObjectNamed(std::string_view name);

}  // namespace Qel
