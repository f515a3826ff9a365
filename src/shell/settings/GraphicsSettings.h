#pragma once

#include "engine/base/Math.h"
#include "shell/settings/Config.h"

// How many pixels the world is drawn with. The window keeps its size, and the interface its sharpness.
namespace Qel::GraphicsSettings {

// The size of that step on the present screen, the long side first.
Vec2Int GetResolution(Config::Resolution::Level level);
// Has the main camera draw with that size, but never with more pixels than the screen has.
void AdjustResolution(Config::Resolution::Level level);

}  // namespace Qel::GraphicsSettings
