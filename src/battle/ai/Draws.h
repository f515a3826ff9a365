#pragma once

#include "engine/base/Random.h"

// The random draws of bots and drones.
namespace Qel::Draws {

inline bool Chance(float rate) { return rate >= 1 || Random::Shared().Value() < rate; }
inline float Between(float min, float max) { return Random::Shared().Range(min, max); }
// 1 or -1.
inline float Sign() { return Chance(0.5f) ? 1 : -1; }

}  // namespace Qel::Draws
