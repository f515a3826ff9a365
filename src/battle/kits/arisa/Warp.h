#pragma once

#include "engine/base/Math.h"

namespace Qel {

class PlayerShared;

// Puts the player `distance` behind the target, or as far as a wall lets her, and returns her level direction of
// travel. A client also shows her way.
Vec3 WarpBehind(PlayerShared& player, const Vec3& target, float distance);

}  // namespace Qel
