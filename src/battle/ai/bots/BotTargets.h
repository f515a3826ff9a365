#pragma once

#include <array>

#include "battle/ai/EnemySettings.h"

namespace Qel {

class AimTarget;
class PlayerServer;

// Whom a bot knows of, and which of them it fights. It looks around only when it is asked to.
class BotTargets {
 public:
  BotTargets(PlayerServer& player, const BotSettings& botData) : player(player), botData(botData) {}

  // Keeps the target as long as that is near enough and seen, and otherwise takes another, or none.
  void UpdateTarget();
  // Remembers a target, if there is room.
  void AddToTargetList(Ref<AimTarget> candidate);
  bool IsNewEnemy(const Ref<AimTarget>& candidate) const;
  void SetTarget(Ref<AimTarget> next) { target = next; }
  // Empty if it has nobody to fight.
  Ref<AimTarget> Target() const;

  // Whether the bot would shoot at it, wherever it is.
  bool IsOpponent(const Ref<AimTarget>& candidate) const;
  // The same, and near enough to go after.
  bool IsProperTarget(const Ref<AimTarget>& candidate) const;
  bool IsTargetInChaseRange(const AimTarget& candidate) const;
  // Among the players of other teams, without the stage's guards; may be empty.
  Ref<PlayerServer> GetNearestEnemy() const;

 private:
  void ValidateAllTargetList();
  void SearchEnemy();
  Ref<AimTarget> GetFromVisibleTarget() const;
  Ref<AimTarget> GetFromTargetList() const;

  PlayerServer& player;
  const BotSettings& botData;
  std::array<Ref<AimTarget>, 4> targetList;
  Ref<AimTarget> target;
};

}  // namespace Qel
