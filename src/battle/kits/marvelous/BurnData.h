#pragma once

#include "battle/kits/common/KitTools.h"
#include "engine/fields/Fields.h"

namespace Qel {

// How a flame sets its victims on fire. Its fields stand among those of the record that has it.
struct BurnData {
  enum class DamageType { HpRate, Fix };

  void Fields(FieldVisitor& f) {
    f("burnDamageType", damageType);
    f("burnDamage", damage);
    f("burnTimeSpan", timeSpan);
    f("burnDuration", duration);
  }

  // For the attacker, whose attacks burn while it carries this.
  Battle::StatusEffect MakeRider(const PlayerShared& attacker) const {
    return MakeStatusEffect(attacker, Game::Skill::Id::BurnAttack, Battle::StatusEffect::Infinite,
                            {float(damageType), damage, timeSpan, duration});
  }
  // For one attack.
  Battle::StatusEffect MakeBurn(const PlayerShared& attacker) const {
    return MakeStatusEffect(attacker, Game::Skill::Id::Burn, duration, {float(damageType), damage, timeSpan});
  }

  DamageType damageType = DamageType::HpRate;
  float damage = 0;
  float timeSpan = 0;  // between two doses
  float duration = 0;
};

}  // namespace Qel
