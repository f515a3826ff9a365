#pragma once

#include <vector>

#include "battle/server/BattleServer.h"

namespace Qel {

class PlayerSpawnArea;

// Fills a stage from its spawn areas, for every rule. It makes one object a frame at most, so that no frame is long.
namespace StagePopulation {

// How many of each a rule allows.
struct Caps {
  int32_t enemies = 0;
  int32_t drones = 0;
  int32_t chests = std::numeric_limits<int32_t>::max();
};

Task<> Spawn(Ref<BattleServer> server, Caps caps);

// The highest priority first; equal ones in random order.
std::vector<Ref<PlayerSpawnArea>> PlayerSpawnOrder();

}  // namespace StagePopulation

}  // namespace Qel
