#pragma once

#include <cstdint>

#include "engine/base/Math.h"

namespace Qel {

// Random numbers (PCG32): the same seed gives the same draws on every machine. Not for secrets.
class Random {
 public:
  explicit Random(uint64_t seed = 0);

  // The generator of the game, for the main thread. A run seeds it by chance, a test with a fixed number.
  // What only changes the picture keeps a generator of its own, so that it can't change a battle.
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
