#pragma once

#include <limits>

#include "battle/server/BattleServer.h"

// Fills a stage from its spawn areas, for every rule.
namespace Qel::StagePopulation {

// How many of each a rule allows.
struct Caps {
  int32_t enemies = 0;
  int32_t drones = 0;
  bool finishesEnemyAreas = false;  // an area that has begun makes all its enemies, even past the cap
  int32_t chests = std::numeric_limits<int32_t>::max();
  int32_t enemyTeamId = -1;  // the team of the enemies and the drones
};

// It takes several frames, so that none of them is long.
Task<> Spawn(Ref<BattleServer> server, Caps caps);

}  // namespace Qel::StagePopulation
