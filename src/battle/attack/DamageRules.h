#pragma once

#include "battle/settings/ActionSettings.h"
#include "engine/base/Recycled.h"

namespace Qel {

class Random;
struct AttackParam;

// The arithmetic of a hit, apart from any object.
namespace DamageRules {

// What the status effects of both sides add.
struct Buffs {
  float attackRate = 0;  // the attacker's
  float guardRate = 0;   // the victim's, less what the attacker ignores
};

// The power before the victim's guard and hit spot are applied.
float BasePower(const AttackParam& attack, float attackRate);
// At least 1, except for a special skill without power.
int32_t FinalPower(const AttackParam& attack, const ActionSettings::Character& victim, const Buffs& buffs);

struct Loss {
  int32_t amount = 0;
  bool isStopped = false;  // at the damage stop point
};
// The life that a hit takes. If life is above `damageStopPoint` times its maximum, one hit can't take it below that.
Loss LifeLost(int32_t finalPower, float hp, int32_t maxHp, float damageStopPoint);

// `count` values that differ from the mean by the share `randomWidth`, and add up to `total`. Some may be 0.
RecycledVector<int32_t> SplitGold(int32_t total, int32_t count, float randomWidth, Random& random);

}  // namespace DamageRules
}  // namespace Qel
