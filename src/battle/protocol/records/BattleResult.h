#pragma once

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/UserData.h"

namespace Qel::Packet {

// What one player achieved.
struct PlayerResult {
  Shared<UserData> userData;  // absent for a player without a user
  int32_t objectId = 0;
  int32_t teamId = 0;
  int32_t gold = 0;
  int32_t highestGold = 0;
  float goldGetTime = 0;  // battle time of the latest pick-up
  int32_t killNum = 0;
  float deadTime = 0;  // battle time of the knock-out; the largest float without one
  int32_t totalDoDamage = 0;
  int32_t totalReceiveDamage = 0;  // never filled
  int32_t enemyDroppedGold = 0;
  int32_t selfDroppedGold = 0;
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
  int32_t rank = 0;
  bool isMvp = false;
  bool isDead = false;

  bool operator==(const PlayerResult&) const = default;
};

// The server's last word: a result for every player that is no enemy.
struct BattleResult {
  static constexpr MessageType Type = MessageType::BattleResult;

  List<Shared<PlayerResult>> playerResults;

  bool operator==(const BattleResult&) const = default;
};

}  // namespace Qel::Packet
