#pragma once

#include "engine/base/Math.h"

namespace Qel {

// A rocket's way through the air.
struct RocketArc {
  Vec3 PositionAt(float time) const { return start + (velocity - Axis::Up * (gravity * time / 2)) * time; }
  Vec3 VelocityAt(float time) const { return velocity - Axis::Up * (gravity * time); }

  Vec3 start;
  Vec3 velocity;
  float gravity = 0;
};

// How a bazooka's rocket is launched. It always has the same speed, and at `maxAngle` it is back at the muzzle's height
// after `maxDistance`, which gives its gravity.
struct BazookaBallistics {
  static constexpr float BazookaShootHeight = 1.625f;

  float ShootGravity() const { return speed * speed * std::sin(Radians(2 * maxAngle)) / maxDistance; }
  // Where a level shot lands.
  float FreefallDistance() const { return std::sqrt(2 * BazookaShootHeight / ShootGravity()) * speed; }

  // A near shot is aimed down at the ground. From the distance of a level shot on, the point aimed at rises to the
  // muzzle's height, so that the landing point moves without a jump.
  float CalcAngleRadByDistance(float distance) const {
    const float drop = BazookaShootHeight * (1 - InverseLerp(FreefallDistance(), maxDistance, distance));
    const float reach = speed * speed / ShootGravity();
    const float root = std::sqrt(std::max(0.0f, reach * (reach + 2 * drop) - distance * distance));
    return std::atan2(reach - root, distance);
  }

  float speed = 1;
  float maxAngle = 45;
  float maxDistance = 1;
};

}  // namespace Qel
