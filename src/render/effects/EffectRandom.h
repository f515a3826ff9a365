#pragma once

#include "engine/base/Random.h"
#include "engine/object/Service.h"

namespace Qel {

// The random generator for visual effects. It is separate, so that an effect can't change the course of a battle.
inline Random& EffectRandom() {
  struct Generator : Service<Generator> {
    Random random;
  };
  return Generator::I()->random;
}

}  // namespace Qel
