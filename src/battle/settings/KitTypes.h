#pragma once

#include <cstdint>

namespace Qel {

// The kinds of main weapon, gang action and melee attack. A gang's action settings name them.
enum class WeaponType : int32_t {
  None = -1,
  Handgun = 0,
  ChargePunch = 2,
  TeslaCoil = 4,
  Shotgun = 5,
  EliteRifle = 6,
  SniperRifle = 7,
  ShockWave = 8,
  Teleport = 9,
  Minigun = 10,
  ColtPython = 11,
  Katana = 12,
  Barrier = 13,
  Handcuff = 14,
  AssaultRifle = 15,
  Bazooka = 16,
  WarpSlash = 17,
  ElectricTackle = 18,
  KillerDrone = 19,
  ChargeBall = 20,
  ExplosionBall = 21,
  FlameThrower = 22,
  SearchDrone = 23,
  FlameHovering = 24,
  FloatingSword = 25,
  DemonHand = 26,
  StylishHandgun = 31,
  ComboSword = 32,
  // Content gives these by number: 100000 + 10 x the gang's id.
  Ch_001_MeleeAttack = 100010,
  Ch_002_MeleeAttack = 100020,
  Ch_005_MeleeAttack = 100050,
  Ch_006_MeleeAttack = 100060,
  Ch_007_MeleeAttack = 100070,
  Ch_008_MeleeAttack = 100080,
  Ch_009_MeleeAttack = 100090,
  Ch_010_MeleeAttack = 100100,
  Ch_501_MeleeAttack = 105010,
};

// The kinds of special skill.
enum class GangSkillType : int32_t {
  None = -1,
  EnergyField = 0,
  Punch = 1,
  ShockWaveField = 2,
  Stungun = 3,
  BlackholeBullet = 4,
  DamageBarrier = 5,
  SummonHeli = 6,
  WarpKill = 7,
  ChargedBall = 8,
  FlameAvatar = 9,
  StealDrones = 10,
  VanquishSlide = 11,
  DemonGate = 12,
  TransformZizor = 501,  // content gives it by number
};

// A gang's passive ability. Each scales by the ability's `rate`.
enum class GangAbilityType : int32_t {
  None,
  MoneyBoost,     // faster for a while after a gain of gold
  OverheatPower,  // stronger as the magazine empties
  HeadShotBonus,
  BurstAll,
  AttackBonusGA,  // hits refill the gang action's gauge
  KillBonusGS,    // kills refill the special skill's gauge
  MoneyGuard,     // drops less gold when hit
  DrainLife,      // hits heal
};

}  // namespace Qel
