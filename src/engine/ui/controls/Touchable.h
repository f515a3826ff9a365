#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// Whether a touch there reaches the object, or the control whose caption it is, and that control would take it.
bool IsTouchable(const SceneObject& object, Vec2 screenPoint);

}  // namespace Qel
