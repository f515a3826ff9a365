#pragma once

#include <optional>

#include "battle/attack/AttackParam.h"

// The status effects that ride on a player's attacks. They mark each attack as it is made, and act when a marked one
// lands. Of each kind the strongest acts. An Attack kind acts on every hit; a Bullet kind acts on the first one, and so
// ends the use of its card. Server only.

namespace Qel {
class DamageQueue;
class PlayerServer;
}  // namespace Qel

namespace Qel::Battle::Riders {

void Mark(AttackParam& attack, const PlayerServer& attacker);

// Gives the victim what the attack carries, as far as it doesn't resist. Returns whether that stuns it.
bool Infect(const AttackParam& attack, PlayerServer& victim);

// Those below are for hits on which cards act: see PlayerShared::IsAbleToApplyCardEffect.

// Steals from a player and gives it bad statuses, before the damage. Returns whether that stuns it.
bool BeforeDamage(AttackParam& attack, PlayerServer& attacker, PlayerServer& victim);
// The share of the victim's guard that the hit ignores.
float IgnoreGuardRate(const AttackParam& attack, const PlayerServer& attacker);

// The life of a player or a drone, after the hit.
struct Life {
  float hp = 0;
  float maxHp = 0;
};
// Heals the attacker, and adds second hits to `victimHits`. A chest has no `life`.
void AfterDamage(AttackParam& attack, PlayerServer& attacker, std::optional<Life> life, DamageQueue& victimHits);
// What the victim is to drop on top, before its resistance.
int32_t ExtraGoldDrop(const AttackParam& attack, PlayerServer& attacker, int32_t victimGold);

}  // namespace Qel::Battle::Riders
