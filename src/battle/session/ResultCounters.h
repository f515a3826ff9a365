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

// The counters that a ResultCounters and a Packet::PlayerResult have in common, in either direction.
void CopyCounters(const auto& from, auto& to) {
  to.killNum = from.killNum;
  to.totalDoDamage = from.totalDoDamage;
  to.enemyDroppedGold = from.enemyDroppedGold;
  to.gangActionUsedCount = from.gangActionUsedCount;
  to.gangSkillUsedCount = from.gangSkillUsedCount;
  to.bulletUsedCount = from.bulletUsedCount;
  to.atmDestroyedCount = from.atmDestroyedCount;
  to.transportCarDestroyedCount = from.transportCarDestroyedCount;
  to.eliteKillNum = from.eliteKillNum;
  to.droneKillNum = from.droneKillNum;
  to.shieldBreakCount = from.shieldBreakCount;
  to.dodgeCount = from.dodgeCount;
  to.meleeAttackCount = from.meleeAttackCount;
  to.totalRecovery = from.totalRecovery;
  to.movedDistance = from.movedDistance;
  to.headShotCount = from.headShotCount;
}

}  // namespace Qel::Battle
