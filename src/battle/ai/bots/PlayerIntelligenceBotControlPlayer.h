#pragma once

#include <array>

#include "battle/ai/bots/BotTargets.h"
#include "battle/ai/bots/PlayerIntelligenceBotControl.h"
#include "battle/ai/bots/PlayerNavigator.h"

namespace Qel {

class ItemServer;
class NetworkShared;
class TreasureChestServer;
class Weapon;

// The brain of a bot, of an enemy, and of a player whose user has gone. It is a state machine: Idle chooses what to do
// next, and nearly every other state ends in Idle. A hit or a target within reach interrupts most of them.
//
// The choices are in this class's own .cpp file, the rest in BotNavigation.cpp, BotLooting.cpp and BotCombat.cpp.
class PlayerIntelligenceBotControlPlayer final : public PlayerIntelligenceBotControl {
 public:
  enum class State {
    Idle,
    WatchDirection,
    RandomMove,
    Follow,  // straight to its place beside the leader
    RescueWait,
    // These walk a path.
    SafeMove,
    FollowNavigation,
    Rescue,
    Return,
    Guard,
    Patrol,
    GatherMoney,
    TreasureMove,
    GotoBank,
    Hunt,
    Retreat,
    Chase,
    // At a chest.
    TreasureUnlock,
    TreasureWait,
    // In a fight.
    Attacked,  // it turns to a new attacker
    Attack,
    AttackDelay,
    AttackEvade,
    GangAction,
  };

  PlayerIntelligenceBotControlPlayer(PlayerServer& owner, const BotSettings& botData);

  State GetState() const { return state; }
  bool IsInBattle() const { return state == State::Chase || state >= State::Attack; }

 private:
  // How a path is walked.
  struct Route {
    Vec3 goal;
    float endDistance = 5;
    bool allowDash = true;
    bool ignoreEnemy = false;
  };

  void UpdateInternal(float deltaTime) override;
  void UpdateState(float deltaTime);
  void Enter(State next, float seconds);

  // --- Choosing ---
  void SetIdleState();
  void SetRandomMoveState();
  void SetRandomMoveState(float seconds);
  void SelectState();
  void SelectMoveState();
  bool SelectRescue();
  bool SelectGoal();
  bool SelectPost();
  void SetSafeMoveState();
  void SetHuntState(const PlayerServer& prey);
  void UpdateRescueWait();
  void ShareTeamTargets();

  // --- Moving ---
  void SetNavigationState(State next, const Route& route, float seconds = 30);
  void UpdateNavigationState(float deltaTime);
  bool LeaveNavigationEarly();
  void EndNavigationState();
  void GiveUpNavigation();
  // Whether the bot has wanted to move for a while, and hasn't.
  bool IsJammed(float deltaTime);
  Vec3 GetFormationPosition() const;
  bool IsFarFromLeader(float slack = 1) const;
  void SetFollowState();
  void UpdateFollowState(float deltaTime);

  // --- Looting ---
  template <class Loot, class Test>
  Ref<Loot> FindNearestLoot(const std::vector<Ref<Loot>>& candidates, float maxDistance, Test isWanted) const;
  bool SelectMoney();
  bool SelectTreasure();
  void SetTreasureMoveState(State next, TreasureChestServer& chest);
  bool IsTreasureInReach() const;
  void SetTreasureUnlockState();
  void UpdateTreasureUnlockState();
  // It leaves that pile or chest alone, until it has given up on several others.
  void GiveUp(const NetworkShared& loot);

  // --- Fighting ---
  void OnDamage(Ref<AimTarget> attacker);
  void ReactTo(Ref<AimTarget> attacker);
  bool MayFight() const;
  float GetWeaponRange() const;
  bool IsTargetAttackable() const;
  void SetBattleState();
  void SetAttackState();
  void UpdateAttackState();
  void UpdateAttackDelayState();
  void SetAttackEvadeState(const AimTarget& attacker);
  void UpdateAttackEvadeState();
  void SetChaseState();
  void SetRetreatState();
  void UpdateAim(float deltaTime);
  void Strafe();
  bool IsReadyToFire() const;
  void UseCard();
  void UseGangSkill();
  bool TryGangAction();
  void UpdateGangActionState();

  State state = State::Idle;
  float stateTimer = 0;  // what is left of the state
  float localTimer = 0;  // how long the bot has been acting; the moments below are on this clock
  Vec3 moveDirection;    // of a random move, a strafe or an evasion
  float watchDirAngle = 0;
  Vec3 formationOffset;  // its place, from the leader's point of view
  Ref<PlayerServer> rescueTarget;
  size_t patrolPointIndex = 0;

  PlayerNavigator navi;
  Route route;
  Vec3 lastProgressPosition;
  float jammedTime = 0;

  Ref<ItemServer> targetMoney;
  Ref<TreasureChestServer> targetTreasure;
  int treasureMoveFailCount = 0;
  std::array<int32_t, 8> givenUpIds{};

  BotTargets targets;
  Ref<AimTarget> lastAttacker;
  Ref<AimTarget> aimedTarget;
  Vec3 trackedPosition;  // where it believes the target to be
  Vec3 aimOffset;
  int32_t burstEndAmmo = 0;
  bool isDodgeEvade = false;
  float lastAttackedAt = -std::numeric_limits<float>::infinity();
  float lastSuccessfulAttackAt = 0;
  float nextAimOffsetAt = 0;
  float nextBurstAt = 0;
  float nextReactionAt = 0;
  float nextTargetChangeAt = 0;
  float nextRetreatAt = 0;
  float nextEvasionAt = 0;
};

}  // namespace Qel
