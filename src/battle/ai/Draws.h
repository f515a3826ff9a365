#pragma once

#include "engine/base/Random.h"

// The random draws of bots and drones.
namespace Qel::Draws {

inline bool Chance(float rate) { return rate >= 1 || Random::Shared().Value() < rate; }
inline float Between(float min, float max) { return Random::Shared().Range(min, max); }
// Within plus and minus `spread` on each axis.
inline Vec3 Within(const Vec3& spread) {
  return {Between(-spread.x, spread.x), Between(-spread.y, spread.y), Between(-spread.z, spread.z)};
}
// 1 or -1.
inline float Sign() { return Chance(0.5f) ? 1 : -1; }

}  // namespace Qel::Draws
