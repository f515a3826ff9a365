/*
 * Holds the status effects of one carrier and answers what they amount to. The rates at the end
 * are built on Strongest, which returns 0 where nothing applies, so an empty list changes nothing.
 * Effects stay in the order in which they were added, and that decides between equals.
 */
#include "battle/status/StatusEffectList.h"

#include <algorithm>

namespace Qel::Battle {

bool StatusEffectList::Add(const StatusEffect& effect) {
  if (FindByCreateId(effect.createId)) return false;
  effects.push_back(effect);
  return true;
}

void StatusEffectList::Remove(int32_t createId) {
  std::erase_if(effects, [createId](const StatusEffect& effect) { return effect.createId == createId; });
}

void StatusEffectList::Advance(float deltaTime) {
  for (StatusEffect& effect : effects) {
    // Disabled effects age as well. An infinite one has a negative duration, so its time stands
    // still and HasExpired spares it. A duration of 0 is over at the first call.
    if (effect.timeCount < effect.duration) effect.timeCount += deltaTime;
  }
  std::erase_if(effects, [](const StatusEffect& effect) { return effect.HasExpired(); });
}

StatusEffect* StatusEffectList::FindByCreateId(int32_t createId) {
  for (StatusEffect& effect : effects) {
    if (effect.createId == createId) return &effect;
  }
  return nullptr;
}

const StatusEffect* StatusEffectList::FindStrongest(Id type) const {
  const StatusEffect* strongest = nullptr;
  for (const StatusEffect& effect : effects) {
    // The comparison is strict, so the earliest of equals wins and values of 0 or less never do.
    if (effect.enable && effect.type == type && effect.Param(0) > (strongest ? strongest->Param(0) : 0)) {
      strongest = &effect;
    }
  }
  return strongest;
}

float StatusEffectList::Strongest(Id type) const {
  const StatusEffect* strongest = FindStrongest(type);
  return strongest ? strongest->Param(0) : 0;
}

float StatusEffectList::Total(Id type) const {
  float total = 0;
  for (const StatusEffect& effect : effects) {
    if (effect.enable && effect.type == type) total += effect.Param(0);
  }
  return total;
}

bool StatusEffectList::Has(Id type) const {
  for (const StatusEffect& effect : effects) {
    if (effect.enable && effect.type == type) return true;
  }
  return false;
}

bool StatusEffectList::HasOfSet(Game::Skill::AttackSetId set) const {
  const auto [attack, bullet] = Game::Skill::AttackSetIds(set);
  return Has(attack) || Has(bullet);
}

bool StatusEffectList::HasDiscoveredBy(int32_t senderId) const {
  return std::ranges::any_of(effects, [senderId](const StatusEffect& effect) {
    return effect.enable && effect.type == Id::Discovered && effect.senderId == senderId;
  });
}

bool StatusEffectList::HasGuardKnockOrDown() const {
  return Has(Id::Guard) || Has(Id::UpRobberyResist) || Has(Id::UpBadStatusResist) || Has(Id::AimGuard) || HasBarrier();
}

float StatusEffectList::AttackRate(int32_t attr) const {
  // An attack with either of these bits gets nothing from UpNormalAttack.
  constexpr int32_t NotNormal = int32_t(AttackAttr::GangAction) | int32_t(AttackAttr::GangSkill);
  const bool isNormal = !(attr & NotNormal), isOneShot = attr & int32_t(AttackAttr::UpNormalAttackOneShot);
  // The largest gain counts, not the sum: 0.2 from UpAttack and 0.3 from UpNormalAttack make 0.3
  // for a normal attack.
  return std::max({Strongest(Id::UpAttack), isNormal ? Strongest(Id::UpNormalAttack) : 0,
                   isOneShot ? Strongest(Id::UpNormalAttackBullet) : 0});
}

float StatusEffectList::MoveSpeedRate(float speedRateByGoldAmount) const {
  const float byGold = speedRateByGoldAmount - 1;
  // `byGold` joins the gains when positive and the losses when negative. With a gold rate of 0.8,
  // an UpMoveSpeed of 0.3 and a DownMoveSpeed of 0.1, the result is 0.3 - 0.2 = 0.1.
  return std::max(Strongest(Id::UpMoveSpeed), byGold) - std::max(Strongest(Id::DownMoveSpeed), -byGold);
}

float StatusEffectList::DamageGuardRate(bool isAiming) const {
  return std::max(Strongest(Id::Guard), isAiming ? Strongest(Id::AimGuard) : 0);
}

float StatusEffectList::RobberyResistRate(bool isAiming) const {
  return std::max(Strongest(Id::UpRobberyResist), isAiming ? Strongest(Id::AimGuard) : 0);
}

}  // namespace Qel::Battle
