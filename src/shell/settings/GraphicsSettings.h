#pragma once

#include "engine/base/Math.h"
#include "shell/settings/Config.h"

// How many pixels the world is drawn with. The window keeps its size, and the interface its sharpness.
namespace Qel::GraphicsSettings {

enum class ResolutionType { Medium, High, Native, Low };

// The type of the player's resolution step. An unknown step means Native.
ResolutionType CurrentResolutionType(const Config& config);

// Of the present screen: its long side divided by its short one, and whether it is taller than wide.
float GetAspect();
bool IsPortraitMode();

// The size of that type on the present screen, the long side first.
Vec2Int GetResolution(ResolutionType type);
// Lets the main camera draw at that size, the long side first, but never above the screen's size.
void SetResolution(Vec2Int size);
inline void AdjustResolution(ResolutionType type) { SetResolution(GetResolution(type)); }

}  // namespace Qel::GraphicsSettings
