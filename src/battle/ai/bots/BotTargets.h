#pragma once

#include <array>

#include "battle/ai/EnemySettings.h"

namespace Qel {

class AimTarget;
class PlayerServer;

// Whom a bot knows of, and which of them it fights. Rays are expensive, so it looks around only a few times a second,
// each bot at its own moments, and answers from what it last saw.
class BotTargets {
 public:
  BotTargets(PlayerServer& player, const BotSettings& botData);

  // Once a frame. `searchRangeRate` is the balance's factor on the search radius.
  void Update(float deltaTime, float searchRangeRate);
  // Looks around now.
  void UpdateTarget(float searchRangeRate);
  // Remembers a target, if there is room.
  void AddToTargetList(Ref<AimTarget> candidate);
  bool IsNewEnemy(const Ref<AimTarget>& candidate) const;
  // The bot goes after an attacker for a while, however far away that is.
  void NoteAttacker(Ref<AimTarget> attacker);
  // The same for the opponent of the user whom it follows, unless it has an attacker of its own.
  void JoinFight(Ref<AimTarget> opponent);
  void SetTarget(Ref<AimTarget> target);

  // Empty if it has nobody to fight.
  Ref<AimTarget> Target() const;
  bool IsTargetInSight() const { return isTargetInSight; }
  float SecondsOnTarget() const { return secondsOnTarget; }

  // Whether the bot would shoot at it, wherever it is.
  bool IsOpponent(const Ref<AimTarget>& candidate) const;
  // The same, and near enough to go after.
  bool IsProperTarget(const Ref<AimTarget>& candidate) const;
  bool IsTargetInChaseRange(const AimTarget& candidate) const;
  // Whether the player has one of the first three places.
  static bool IsAhead(const PlayerServer& player);
  // Among the players of other teams, without the stage's guards; may be empty.
  Ref<PlayerServer> GetNearestEnemy() const;

 private:
  bool MayStartFightWith(const Ref<AimTarget>& candidate) const;
  bool CanSee(const AimTarget& candidate, float sightAngle) const;
  void SearchEnemy(float searchRadius);
  void ValidateAllTargetList();
  Ref<AimTarget> GetFromVisibleTarget() const;
  Ref<AimTarget> GetFromTargetList() const;
  void LookAtTarget();

  PlayerServer& player;
  const BotSettings& botData;
  std::array<Ref<AimTarget>, 4> targetList;
  Ref<AimTarget> target;
  Ref<AimTarget> lastAttacker;
  float grudgeTime = 0;
  float lookTimer;
  float secondsOnTarget = 0;
  bool isTargetInSight = false;
};

}  // namespace Qel
