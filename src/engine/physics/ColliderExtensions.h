#pragma once

#include "engine/base/Math.h"

namespace Qel {

class Collider;

// Like Collider::ClosestPoint, but a point inside is moved out to the surface, away from the collider's centre or, in
// a capsule, from its axis. Throws std::invalid_argument unless the collider is a box, a sphere or a capsule.
Vec3 ClosestPointOnSurface(const Collider& collider, const Vec3& point);

}  // namespace Qel
