#pragma once

#include <array>
#include <cstdint>

// The vocabulary of status effects. The numbers are stored and sent; content files give them too, as they are too far
// apart to be searched for names.
namespace Qel::Game::Skill {

enum class Id : int32_t {
  None = 0,

  // Raise a value.
  UpAttack = 1001,
  UpDefense = 1011,
  UpRange = 1021,
  UpSpecial = 1031,
  UpMeleeAttack = 1041,
  UpNearAttack = 1051,
  UpHeadshotAttack = 1101,
  UpHeadshotDefense = 1111,
  UpNormalAttack = 1151,
  UpNormalAttackBullet = 1152,
  UpRobberyPower = 1201,
  UpRobberyResist = 1211,
  UpChaseSpeed = 1251,
  UpMoveSpeed = 1901,
  UpUnlockSpeed = 1902,
  UpHeal = 1903,
  UpRecovery = 1904,
  UpShieldRepair = 1905,
  UpBadStatusResist = 1906,
  UpMoneyPickRange = 1907,
  DecreaseFallDamage = 1908,

  // Guards.
  Guard = 2001,
  Barriered = 2002,
  DamageBarriered = 2003,
  AimGuard = 2004,
  NearGuard = 2005,

  // Bad status, and effects of the field.
  DownMoveSpeed = 3000,
  DownMoveSpeedAttack = 3001,
  DownMoveSpeedBullet = 3002,
  CircleDownMoveSpeedAttack = 3003,
  Poison = 3010,
  PoisonAttack = 3011,
  PoisonBullet = 3012,
  CirclePoisonAttack = 3013,
  Stun = 3020,
  StunAttack = 3021,
  StunBullet = 3022,
  CircleStun = 3023,
  Burn = 3030,
  BurnAttack = 3031,
  Paint = 3040,
  PaintAttack = 3041,
  CirclePaint = 3043,
  Diarrhea = 3050,
  DiarrheaAttack = 3051,
  DiarrheaBullet = 3052,
  Overheat = 3501,
  Marking = 3502,
  Stealth = 3503,
  Discovered = 3504,

  // Healing.
  HpHeal = 4001,
  BadStatusHeal = 4002,
  StaminaHeal = 4003,

  // Effects that an attack carries.
  IgnoreGuardAttack = 5001,
  HpStealAttack = 5011,
  MoneyDropAttack = 5021,
  MoneyDropBullet = 5022,
  AdditionDamageAttack = 5031,
  AdditionDamageBullet = 5032,
  RatioAttack = 5041,
  RatioBullet = 5042,
  StaminaStealAttack = 5051,
  StaminaStealBullet = 5052,
  GangSkillPowerStealBullet = 5062,
  CircleGangSkillPowerStealAttack = 5063,
  CirclePush = 5073,
  BlackholeBullet = 5082,

  // Special actions.
  Copy = 6001,
  WarpBullet = 6002,
  ThrowMoneyAround = 6003,
  MoneyCollection = 6004,
};

// An effect that melee attacks and bullets can both carry.
enum class AttackSetId : int32_t {
  Stun,
  Poison,
  Diarrhea,
  DownMoveSpeed,
  MoneyDrop,
  AdditionDamage,
  Ratio,
  StaminaSteal
};

// The melee form, then the bullet form. Throws std::out_of_range for a value without a name.
constexpr std::array<Id, 2> AttackSetIds(AttackSetId set) {
  constexpr auto Sets = std::to_array<std::array<Id, 2>>({
      {Id::StunAttack, Id::StunBullet},
      {Id::PoisonAttack, Id::PoisonBullet},
      {Id::DiarrheaAttack, Id::DiarrheaBullet},
      {Id::DownMoveSpeedAttack, Id::DownMoveSpeedBullet},
      {Id::MoneyDropAttack, Id::MoneyDropBullet},
      {Id::AdditionDamageAttack, Id::AdditionDamageBullet},
      {Id::RatioAttack, Id::RatioBullet},
      {Id::StaminaStealAttack, Id::StaminaStealBullet},
  });
  return Sets.at(static_cast<size_t>(set));
}

}  // namespace Qel::Game::Skill
