#pragma once

#include <limits>
#include <vector>

#include "battle/session/ResultCounters.h"
#include "core/Ranged.h"
#include "engine/object/Own.h"

// The records that a player is made of.
namespace Qel {

class Collider;
class GangSkill;
class Weapon;

// The switches that the server sends to every client.
struct PlayerFlags {
  int32_t ToInt32() const;
  void FromInt32(int32_t bits);

  ReactiveBool isInvincible;
  ReactiveBool isExit;
  ReactiveBool isAttack;
  ReactiveBool isFlying;
  ReactiveBool isCrouch;
  ReactiveBool isCanAttack;
  ReactiveBool isBot;
  ReactiveBool isGameOver;
  ReactiveBool isInvisible;
  ReactiveBool isChangedGold;
};

// What the tutorial allows so far.
struct ActionAvailable {
  bool isAvailableWalk = true;
  bool isAvailableDash = true;
  bool isAvailableSprint = true;  // vaulting, sliding and climbing
  bool isAvailableDodge = true;
  bool isAvailableAim = true;
  bool isAvailableGangAction = true;
  bool isAvailableGangSkill = true;
  bool isAvailableBullet = true;
};

// A player's gauges and equipment.
struct PlayerStatus {
  float GangSkillPowerRate() const { return gangSkillPowerMax > 0 ? gangSkillPower.Value() / gangSkillPowerMax : 0; }
  // These two stop at the maximum.
  void AddGangSkillPower(float amount);
  void AddStamina(float amount);
  void AddGold(int32_t amount) { gold.SetValue(gold.Value() + amount); }
  // Empty for a player without one.
  Ref<Weapon> CurrentWeapon() const;
  // An attack puts off every automatic recovery.
  void ResetAllAutoStartTimeRate();

  ReactiveInt maxHp;
  ReactiveFloat hp;
  ReactiveInt maxStamina;  // stamina is the gauge of the gang action
  ReactiveFloat stamina;
  ReactiveInt attack;
  ReactiveFloat speed;
  ReactiveFloat robberyPower;
  ReactiveFloat exp;
  ReactiveInt level;
  ReactiveInt gold;
  ReactiveFloat gangSkillPower;
  float gangSkillPowerMax = 0;

  // A recovery begins when its timer is full.
  RangedFloat autoHealStartTime;
  RangedFloat autoStaminaRepairStartTime;
  RangedFloat autoGoldDropPowerDecreaseStartTime;
  float autoGangSkillPowerRepairTime = 0;  // since the last pick-up
  float abilityLeftTime = 0;

  // Each of these may be empty.
  std::vector<Own<Weapon>> weapons;
  ReactiveInt currentWeaponIndex;
  Own<Weapon> meleeAttack;
  Own<Weapon> gangAction;
  Own<GangSkill> gangSkill;

  int32_t realtimeRank = 0;
  int32_t resultRank = 0;
  bool resultIsMvp = false;
};

// What a player has done in the battle.
struct PlayerResult : Battle::ResultCounters {
  // In place of a time: it has not happened.
  static constexpr float Never = std::numeric_limits<float>::max();

  int32_t gold = 0;  // at the end
  float latestGetGoldTime = 0;
  int32_t selfDroppedGold = 0;
};

// The ground under a player, which the ground check writes, and the velocities, which the states write.
struct PlayerMotion {
  float MoveSpeed() const { return glm::length(moveVelocity); }
  Vec3 MoveDirection() const { return Normalized(moveVelocity); }
  // Pushes don't add up: they blend in direction, and the stronger one gives the strength.
  void AddPush(const Vec3& force);

  float groundDistance = 0;  // from the feet
  Vec3 groundPosition;
  Vec3 groundNormal = Axis::Up;
  Vec3 groundFrontNormal = Axis::Up;
  Ref<Collider> groundCollider;
  bool isLand = false;
  bool isFall = false;
  bool isOnSlope = false;
  ReactiveBool isFlying;
  int32_t flyingFrameCount = 0;
  Vec3 lastStandingGroundPosition;

  float gravity = 0;       // the vertical speed
  Vec3 moveVelocity;       // of walking, level
  Vec3 moveFinalVelocity;  // the same along the slope
  Vec3 forceVelocity;      // of pushes
  Vec3 slideVelocity;      // of keep-out areas

  float chaseSpeedRate = 0;  // what a chase card adds while it has a target

  // For the animation.
  float moveMagnitude = 0;
  float turnAmount = 0;  // degrees in this frame
  bool isWalkBackward = false;
};

}  // namespace Qel
