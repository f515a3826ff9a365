/*
 * Computes what a hit does in plain numbers, from the attack's power through buffs, guard and hit
 * spot to the life it takes, and splits gold into random shares.
 */
#include "battle/attack/DamageRules.h"

#include "battle/attack/AttackParam.h"
#include "core/helpers/Numbers.h"
#include "engine/base/Random.h"

namespace Qel::DamageRules {

namespace {

float SpotFactor(const AttackParam& attack, const ActionSettings::Character& victim) {
  const float spot = attack.hitSpot == HitSpot::Headshot    ? victim.headshotDamageRate
                     : attack.hitSpot == HitSpot::LegStrike ? victim.legStrikeDamageRate
                                                            : 1;
  const float side = attack.hitDirection == HitDirection::FrontAttack  ? victim.frontAttackDamageRate
                     : attack.hitDirection == HitDirection::BackAttack ? victim.backAttackDamageRate
                                                                       : 1;
  // The two rates multiply: 2 for the head and 1.5 for the back make 3.
  return spot * side;
}

}  // namespace

float BasePower(const AttackParam& attack, float attackRate) {
  const float buff = attack.Has(AttackAttr::NeedCalculateAtkBuff) ? attackRate + attack.addAtkBuff : 0;
  // Power 100 at a distance rate of 0.5, with buffs of 0.2 and 0.1, gives 0.5 * 100 * 1.3 = 65.
  return attack.distanceToDamageRate * attack.power * (1 + buff);
}

int32_t FinalPower(const AttackParam& attack, const ActionSettings::Character& victim, const Buffs& buffs) {
  // A special skill without power only carries a status effect. Every other hit takes at least one point.
  if (attack.power <= 0 && attack.Has(AttackAttr::GangSkill)) return 0;
  const float base = BasePower(attack, buffs.attackRate);
  if (attack.Has(AttackAttr::NotCalculateGuardBuff)) return Floor(std::max(1.0f, base));

  // A guard rate above 1 counts as full guard and can't turn the damage negative.
  const float unguarded = std::max(0.0f, 1 - buffs.guardRate);
  // Uses the raw power, without attack buff, distance or hit spot, and rounds where the others
  // floor.
  if (attack.isAdditional) return Round(std::max(1.0f, attack.power * unguarded));
  return Floor(std::max(1.0f, base * unguarded * SpotFactor(attack, victim)));
}

Loss LifeLost(int32_t finalPower, float hp, int32_t maxHp, float damageStopPoint) {
  const int32_t life = Floor(hp);
  const int32_t stop = Floor(damageStopPoint * float(maxHp));
  // With a maximum of 100, a stop point of 0.3 and 80 life, a hit of 60 takes only 50. At 30 life
  // the stop no longer holds, and the next hit can kill.
  if (damageStopPoint > 0 && life > stop && life - finalPower <= stop) return {life - stop, true};
  return {std::min(finalPower, life), false};
}

RecycledVector<int32_t> SplitGold(int32_t total, int32_t count, float randomWidth, Random& random) {
  RecycledVector<int32_t> values(std::max(count, 1));
  const float mean = float(total / int32_t(values.size()));
  int32_t left = total;
  for (int32_t& value : values) {
    value = std::max(0, std::min(Floor(random.Range(1 - randomWidth, 1 + randomWidth) * mean), left));
    left -= value;
  }
  // The last value takes the remainder: 100 split in 3 with no randomness gives 33, 33 and 34.
  values.back() += left;
  return values;
}

}  // namespace Qel::DamageRules
