#pragma once

#include <cstdint>

namespace Qel {

// The bits of an attack's attribute word.
enum class AttackAttr : int32_t {
  None = 0,
  Suicide = 1 << 0,
  FriendlyFire = 1 << 1,
  FallDamage = 1 << 2,
  MeleeAttack = 1 << 3,
  GangAction = 1 << 4,
  GangSkill = 1 << 5,
  Penetrate = 1 << 6,
  Poison = 1 << 7,
  DamageStop = 1 << 8,
  Burn = 1 << 9,
  HpStealDamager = 1 << 10,
  HpStealAttack = 1 << 11,
  StaminaStealDamager = 1 << 12,
  StaminaStealAttack = 1 << 13,
  GangSkillPowerStealDamager = 1 << 14,
  GangSkillPowerStealAttack = 1 << 15,
  NeedCalculateAtkBuff = 1 << 16,
  PushSkill = 1 << 17,
  StunBullet = 1 << 18,
  PoisonBullet = 1 << 19,
  DiarrheaBullet = 1 << 20,
  DownMoveSpeedBullet = 1 << 21,
  MoneyDropAttack = 1 << 22,
  UpNormalAttackOneShot = 1 << 23,
  NotCalculateGuardBuff = 1 << 24,
  PaintBullet = 1 << 25,
  PenetrateButNotDraw = 1 << 26,
};

// How a hit moves its target.
enum class AttackReaction : int32_t {
  Normal = 0,
  KnockBack = 1,
  Down = 2,
  Upper = 4,
  NoReaction = 8,
};

// Where on the body it lands.
enum class HitSpot : int32_t {
  DoNotCheck = -1,
  Default = 0,
  Headshot = 1,
  LegStrike = 2,
};

// From which side it comes.
enum class HitDirection : int32_t {
  DoNotCheck = -1,
  Default = 0,
  FrontAttack = 1,
  BackAttack = 2,
};

// What the target's camera shows.
enum class DamageEffectType : int32_t {
  Default = 0,
  Shield = 1,
};

}  // namespace Qel
