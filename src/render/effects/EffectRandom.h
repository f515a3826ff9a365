#pragma once

#include "engine/base/Random.h"
#include "engine/object/Service.h"

namespace Qel {

// The generator for what only changes the picture, so that an effect can't change the course of a battle.
inline Random& EffectRandom() {
  struct Generator : Service<Generator> {
    Random random;
  };
  return Generator::I()->random;
}

}  // namespace Qel
