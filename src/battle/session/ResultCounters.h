#pragma once

#include <cstdint>

namespace Qel::Battle {

// What one fighter has done in a battle, as far as the home server is told of it. A plain value.
struct ResultCounters {
  float deadTime = 0;      // the battle's time at the knock-out; a client holds the largest float until then
  int32_t maxGetGold = 0;  // the most that was held at once
  int32_t killNum = 0;
  int32_t totalDoDamage = 0;
  int32_t enemyDroppedGold = 0;
  int32_t gangActionUsedCount = 0;
  int32_t gangSkillUsedCount = 0;
  int32_t bulletUsedCount = 0;
  int32_t atmDestroyedCount = 0;
  int32_t transportCarDestroyedCount = 0;
  int32_t eliteKillNum = 0;
  int32_t droneKillNum = 0;
  int32_t shieldBreakCount = 0;
  int32_t dodgeCount = 0;
  int32_t meleeAttackCount = 0;
  float totalRecovery = 0;
  float movedDistance = 0;
  int32_t headShotCount = 0;
  int32_t chatCount = 0;
  int32_t emoteCount = 0;
};

}  // namespace Qel::Battle
