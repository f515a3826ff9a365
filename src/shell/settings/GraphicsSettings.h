#pragma once

#include "engine/base/Math.h"
#include "shell/settings/Config.h"

// How many pixels the world is drawn with. The window keeps its size, and the interface its sharpness.
namespace Qel::GraphicsSettings {

// The size of that step on the present screen, the long side first.
Vec2Int GetResolution(Config::Resolution::Level level);
// Sets the main camera's render size to that level, but never above the screen's size.
void AdjustResolution(Config::Resolution::Level level);

}  // namespace Qel::GraphicsSettings
