#pragma once

#include <vector>

#include "battle/settings/ActionSettings.h"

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

// Before the victim has a say.
float BasePower(const AttackParam& attack, float attackRate);
// 1 at least.
int32_t FinalPower(const AttackParam& attack, const ActionSettings::Character& victim, const Buffs& buffs);

struct Loss {
  int32_t amount = 0;
  bool isStopped = false;  // at the damage stop point
};
// What a hit takes of a life. A life above the share `damageStopPoint` of its maximum falls no further than to that.
Loss LifeLost(int32_t finalPower, float hp, int32_t maxHp, float damageStopPoint);

// `count` values that differ from the mean by the share `randomWidth`, and add up to `total`. Some may be 0.
std::vector<int32_t> SplitGold(int32_t total, int32_t count, float randomWidth, Random& random);

}  // namespace DamageRules
}  // namespace Qel
