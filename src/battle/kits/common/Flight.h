#pragma once

#include <optional>

#include "core/helpers/Numbers.h"
#include "engine/base/Math.h"

// For spawned objects that fly.
namespace Qel {

class Bullet;

// Where a ball of this radius, on its way between the points, first touches the stage, an object, or a player other
// than the bullet's owner. The result is the ball's centre.
std::optional<Vec3> SweepProjectile(const Bullet& bullet, const Vec3& from, const Vec3& to, float radius);

// How much of the way to its last record a replica covers in this frame: a fifth in each sixtieth of a second.
inline float FollowShare(float deltaTime) { return ShareOfStep(0.2f, deltaTime); }

}  // namespace Qel
