#pragma once

#include <optional>

#include "engine/base/Math.h"
#include "engine/object/Ref.h"

namespace Qel {

class AimTarget;
class PlayerShared;

// What the viewer of a player aims at, for its weapons and states. A player whom no cockpit shows has no reticle, and
// all of these are empty.
namespace Reticle {

// The nearest target under the reticle, unless a wall is nearer, or a shot at it would hit a team mate.
Ref<AimTarget> Target(const PlayerShared& player);
// The target that the auto-aim holds, or else the one under the reticle.
Ref<AimTarget> PreferredTarget(const PlayerShared& player);
// The point under the reticle, no further from the player than `range`.
std::optional<Vec3> LookAtPosition(const PlayerShared& player, float range);

}  // namespace Reticle

}  // namespace Qel
