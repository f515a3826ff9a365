#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {

// The first text in a control, shown or not.
inline Text& CaptionOf(const Component& control) { return *control.object->GetInChildren<Text>(Inactive::Include); }

}  // namespace Qel
