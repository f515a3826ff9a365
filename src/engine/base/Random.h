#pragma once

#include <cstdint>

#include "engine/base/Math.h"

namespace Qel {

// Random numbers (PCG32): the same seed gives the same draws on every machine. Not for secrets.
class Random {
 public:
  explicit Random(uint64_t seed = 0);

  // The game's generator, for the main thread. It has a random seed in the game and a fixed one in tests. Purely visual
  // code uses its own generator, so that it can't affect a battle.
  static Random& Shared();

  uint32_t Next();
  int Range(int min, int end);        // `end` is never drawn; `min` if the range is empty
  float Range(float min, float max);  // both ends may be drawn
  float Value() { return Range(0.0f, 1.0f); }
  Vec2 InsideUnitCircle();
  Vec3 InsideUnitSphere();
  Vec3 OnUnitSphere();

 private:
  uint64_t state = 0;
};

}  // namespace Qel
