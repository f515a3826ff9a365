#pragma once

#include <array>

#include "battle/ai/bots/BotTargets.h"
#include "battle/ai/bots/PlayerIntelligenceBotControl.h"
#include "battle/ai/bots/PlayerNavigator.h"
#include "battle/stage/StageSettings.h"

namespace Qel {

class ItemServer;
class NetworkShared;
class TreasureChestServer;
class Weapon;

// The brain of a bot, of an enemy, and of a player whose user has gone. It is a state machine: Idle chooses what to do
// next, and nearly every other state ends in Idle. A hit or a target within reach interrupts most of them.
//
// The choices are in this class's own .cpp file, the rest in BotTeam.cpp, BotNavigation.cpp, BotLooting.cpp and
// BotCombat.cpp.
class PlayerIntelligenceBotControlPlayer final : public PlayerIntelligenceBotControl {
 public:
  enum class State {
    Idle = 1,
    WatchDirection,
    RandomMove = 4,
    SafeMove,  // to cover
    Follow,    // straight to its place beside the leader
    FollowNavigation,
    Rescue,
    RescueWait,
    // An enemy at its post.
    Return,
    Guard,
    Patrol,
    // In a fight.
    Battle,    // it decides how
    Attacked,  // it turns to a new attacker
    Attack,
    AttackDelay,
    AttackEvade,
    Chase = 19,
    Retreat,
    // After gold.
    GatherMoney = 22,
    TreasureMove,
    TreasureRotate,
    TreasureUnlock,
    TreasureWait,
    Hunt,
    GotoBank,
    GangAction = 30,
  };

  PlayerIntelligenceBotControlPlayer(PlayerServer& owner, const BotSettings& botData);

  State GetState() const { return state; }
  bool IsInBattle() const { return (state >= State::Attack && state <= State::Chase) || state == State::GangAction; }

 private:
  // How a path is walked.
  struct Route {
    Vec3 goal;
    float endDistance = 5;
    bool ignoreEnemy = false;  // it takes up no fight on the way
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
  bool SelectLoot();
  bool SelectGoal();
  bool SelectPost();
  void SetSafeMoveState();
  void SetHuntState(PlayerServer& next);
  void SetWatchDirection(float dirAngle);

  // --- The team ---
  // Null for a user's player.
  static const PlayerIntelligenceBotControlPlayer* BrainOf(const PlayerServer& player);
  bool SelectRescue();
  bool IsSafeToRescue() const;
  void SetRescueWaitState();
  void UpdateRescueWait();
  // Walks towards a team mate who lies dying nearby, if there is one.
  void MoveToRescue();
  // Learns whom a mate is fighting.
  void ShareTargetOf(const PlayerServer& member);
  // Also learns whom the leader is fighting.
  bool IsLeaderInBattle();
  void UpdateTarget();

  // --- Moving ---
  void SetNavigationState(State next, const Route& route, float seconds = 0);
  void UpdateNavigationState(float deltaTime);
  bool LeaveNavigationEarly();
  void EndNavigationState();
  void GiveUpNavigation();
  bool IsArrivedPatrolPosition() const;
  // The horizontal direction to the right of that one.
  static Vec3 Sideways(const Vec3& direction);
  // Whether the bot has wanted to move for a while, and hasn't.
  bool IsJammed(float deltaTime);
  Vec3 GetFormationPosition() const;
  // `offset` is a place beside the leader, from its point of view.
  bool IsFarFromLeader(const Vec3& offset = {}) const;
  void SetFollowState();
  void UpdateFollowState(float deltaTime);

  // --- Looting ---
  template <class Loot, class Test>
  Ref<Loot> FindNearestLoot(const std::vector<Ref<Loot>>& candidates, float maxDistance, Test isWanted) const;
  // Returns false if no gold lies within that distance.
  bool TryGatherMoney(float maxDistance);
  // After the gold of a broken chest, however far it has flown.
  void SetGatherMoneyState();
  bool SelectTreasure();
  void SetTreasureMoveState(State next, TreasureChestServer& chest);
  bool IsTreasureInReach() const;
  // Turns to the chest first, if it has to.
  void FaceTreasure();
  bool IsTargetTreasureNeedRotate() const;
  void UpdateTreasureRotateState();
  void SetTreasureUnlockState();
  void UpdateTreasureUnlockState();
  void UpdateTreasureWaitState();
  void NoteTreasureFailure();
  // It leaves that pile or chest alone, until it has given up on several others.
  void GiveUp(const NetworkShared& loot);

  // --- Fighting ---
  void OnDamage(Ref<AimTarget> attacker) override;
  void OnAttack() override { lastSuccessfulAttackTime = lastHitTime = localTimer; }
  void SetAttackedState(Ref<AimTarget> attacker);
  void UpdateAttackedState();
  void ReactTo(Ref<AimTarget> attacker);
  bool MayFight() const;
  float GetWeaponRange() const;
  bool IsTargetInSight() const;
  bool IsTargetAttackable() const;
  void SetBattleState();
  void UpdateBattle();
  void SetAttackState();
  void BeginBurst();
  void UpdateAttackState();
  void SetAttackDelayState();
  void UpdateAttackDelayState();
  void SetAttackEvadeState(const AimTarget& attacker);
  void UpdateAttackEvadeState();
  void SetChaseState();
  bool WantsToRetreat() const;
  void SetRetreatState();
  Vec3 GetSafePosition() const;
  // The best place to hide nearby. Empty if the stage has none.
  std::optional<StageSettings::TacticalPosition> FindCover() const;
  void UpdateAim();
  Vec3 GetAttackRandomOffset(const Ref<AimTarget>& target) const;
  void UseCard();
  void UseGangSkill();
  bool TryGangAction();
  void UpdateGangActionState();
  void ContinueChain();

  State state = State::Idle;
  float localTimer = 0;  // how long the bot has been acting; the moments below are on this clock
  float watchDirAngle = 0;
  Vec3 formationOffset;  // its place, from the leader's point of view
  Ref<PlayerServer> rescueTarget;
  Ref<PlayerServer> prey;  // whom it hunts
  size_t curPatrolPointIndex = 0;

  PlayerNavigator navi;
  Route route;
  Vec3 naviLastPosition;
  float naviJammedTime = 0;

  Ref<ItemServer> targetMoney;
  Ref<TreasureChestServer> targetTreasure;
  int treasureMoveFailCount = 0;
  std::array<int32_t, 8> givenUpIds{};

  BotTargets targets;
  Ref<AimTarget> lastAttacker;
  Ref<AimTarget> aimedTarget;
  bool isUpdateTargetPosition = false;  // it takes aim anew
  Vec3 aimOffset;
  Vec3 attackedDirection;  // of an evasion
  bool isDodgeEvade = false;
  float lastAttackedLocalTime = -std::numeric_limits<float>::infinity();
  float lastSuccessfulAttackTime = 0;
  float lastHitTime = 0;     // or when it took on its target
  int32_t burstEndAmmo = 0;  // a burst lasts until the weapon has so little left
  float nextAimOffsetAt = 0;
  float nextBurstAt = 0;
  float nextReactionAt = 0;
  float nextTargetChangeAt = 0;
  float nextRetreatAt = 0;
  float nextEvasionAt = 0;
};

}  // namespace Qel
