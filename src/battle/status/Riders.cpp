/*
 * Lets a player's card effects act through the hits of its attacks. Mark runs when an attack is
 * made and writes onto it what the attacker has enabled: a flag for the kinds settled at the hit,
 * or a ready-made effect for the victim. When the attack lands, Infect hands over the ready-made
 * effects, BeforeDamage steals and gives the bad statuses of bullets, and AfterDamage adds second
 * hits and heals. Apart from Infect, the functions for the hit read the strength from the
 * attacker's list at that moment, so a flag alone does nothing once its effect has ended.
 */
#include "battle/status/Riders.h"

#include "battle/player/roles/PlayerServer.h"
#include "battle/status/Card.h"
#include "battle/status/StatusKinds.h"
#include "core/helpers/Numbers.h"
#include "engine/base/Random.h"

namespace Qel::Battle::Riders {

namespace {

using Id = Game::Skill::Id;
using Attr = AttackAttr;

// Mark looks here before it tries a victim effect. The bullets of bad statuses must be listed,
// since CreateVictimEffect knows them too: without an entry the status would travel with the
// attack, and the hit would not spend the card.
constexpr std::pair<Id, Attr> Marks[] = {
    {Id::PoisonBullet, Attr::PoisonBullet},
    {Id::DiarrheaBullet, Attr::DiarrheaBullet},
    {Id::DownMoveSpeedBullet, Attr::DownMoveSpeedBullet},
    {Id::StunBullet, Attr::StunBullet},
    {Id::GangSkillPowerStealBullet, Attr::GangSkillPowerStealAttack},
    {Id::MoneyDropBullet, Attr::MoneyDropAttack},
    {Id::MoneyDropAttack, Attr::MoneyDropAttack},
    {Id::StaminaStealBullet, Attr::StaminaStealAttack},
    {Id::StaminaStealAttack, Attr::StaminaStealAttack},
    {Id::UpNormalAttackBullet, Attr::UpNormalAttackOneShot},
    {Id::HpStealAttack, Attr::HpStealAttack},
    {Id::IgnoreGuardAttack, Attr::Penetrate},
};

// Takes the attacker's strongest rider of these two kinds for one hit, if its strength is above 0. A Bullet kind is
// spent by that.
template <class Strength>
std::optional<StatusEffect> Use(PlayerServer& attacker, Id attackKind, Id bulletKind, Strength strengthOf) {
  StatusEffect* best = nullptr;
  float greatestStrength = 0;
  for (StatusEffect& effect : attacker.statusEffects) {
    if (!effect.enable || (effect.type != attackKind && effect.type != bulletKind)) continue;
    const float strength = strengthOf(effect);
    // Starting from 0, this drops strengths of 0 or less, and of two equal ones it keeps the
    // first.
    if (strength <= greatestStrength) continue;
    best = &effect;
    greatestStrength = strength;
  }
  if (!best) return std::nullopt;
  // An effect without a card stays enabled even if it is a Bullet kind. The copy returned for a
  // spent bullet has `enable` false, but its parameters are whole.
  if (Card* card = attacker.GetCard(best->slotIndex); card && best->type == bulletKind) {
    best->enable = false;
    card->energy = 0;
  }
  return *best;
}

// For the kinds whose parameters are a type and a value.
std::optional<StatusEffect> Use(PlayerServer& attacker, Id attackKind, Id bulletKind) {
  return Use(attacker, attackKind, bulletKind, [](const StatusEffect& effect) { return effect.Param(1); });
}

bool Resists(const PlayerServer& victim) {
  // Without the first test, a draw of 0 would count as resistance at a rate of 0.
  const float rate = victim.statusEffects.Strongest(Id::UpBadStatusResist);
  return rate > 0 && Random::Shared().Value() <= rate;
}

// How much a bad status takes from the victim in all of its time.
float TotalHarm(const StatusEffect& rider, const PlayerServer& victim) {
  if (rider.type == Id::StunBullet) return rider.Param(0);
  if (rider.type == Id::DownMoveSpeedBullet) return rider.Param(0) * rider.Param(1);
  const int32_t whole = (rider.type == Id::PoisonBullet ? victim.status.maxHp : victim.status.gold).Value();
  // One dose times the number of doses: a share of 0.05 every 2 seconds for 10 seconds, on 1000
  // maxHp, is 50 * 10 / 2 = 250. An interval of 0 gives 0, and Use then passes the rider over.
  return rider.Param(2) > 0 ? rider.AmountOf(float(whole)) * rider.Param(3) / rider.Param(2) : 0;
}

bool GiveBadStatus(Id bulletKind, PlayerServer& attacker, PlayerServer& victim) {
  // Resistance is drawn before Use, so a resisted hit doesn't spend the bullet.
  if (!attacker.statusEffects.Has(bulletKind) || Resists(victim)) return false;
  const auto rider =
      Use(attacker, Id::None, bulletKind, [&](const StatusEffect& effect) { return TotalHarm(effect, victim); });
  // value() relies on a recipe for the kind; the four that BeforeDamage passes have one.
  return rider && victim.statusEffects.Add(CreateVictimEffect(*rider, attacker).value());
}

// Takes from a gauge as the rider says. Returns the share of its maximum that it has lost.
float Drain(const StatusEffect& rider, ReactiveFloat& gauge, float max) {
  enum LossType { MaxRate, Rate, Fix };
  const int32_t type = rider.Choice(0);
  // The types differ from those of AmountOf: here 1 is a share of what the gauge still holds, and
  // 2 is the value itself.
  const float wanted = rider.Param(1) * (type == MaxRate ? max : type == Rate ? gauge.Value() : type == Fix ? 1 : 0);
  const float amount = std::min(wanted, gauge.Value());
  if (amount <= 0 || max <= 0) return 0;
  gauge.SetValue(gauge.Value() - amount);
  // A share lets Steal convert between players with different maximums. If 50 is wanted from a
  // gauge of 30 out of 200, 30 goes and 0.15 is returned; a thief with a maximum of 100 gains 15.
  return amount / max;
}

void Steal(AttackParam& attack, PlayerServer& attacker, PlayerStatus& victim) {
  PlayerStatus& thief = attacker.status;
  if (attack.Has(Attr::StaminaStealAttack)) {
    if (const auto rider = Use(attacker, Id::StaminaStealAttack, Id::StaminaStealBullet)) {
      thief.AddStamina(Drain(*rider, victim.stamina, float(victim.maxStamina.Value())) *
                       float(thief.maxStamina.Value()));
      attack.Add(Attr::StaminaStealDamager);
    }
  }
  // The blast of a circle skill carries this flag too. It finds the rider that EmitBlast has put
  // on the attacker for that time.
  if (attack.Has(Attr::GangSkillPowerStealAttack)) {
    if (const auto rider = Use(attacker, Id::None, Id::GangSkillPowerStealBullet)) {
      thief.AddGangSkillPower(Drain(*rider, victim.gangSkillPower, victim.gangSkillPowerMax) * thief.gangSkillPowerMax);
      attack.Add(Attr::GangSkillPowerStealDamager);
    }
  }
}

// Flags and status effects are not copied from the first hit, so a second hit sets off no riders
// of its own.
AttackParam SecondHit(const AttackParam& first, float power) {
  return {.ownerObjectId = first.ownerObjectId,
          .senderObjectId = first.senderObjectId,
          .power = float(Floor(power)),
          .damageReaction = AttackReaction::NoReaction,
          .hitSpot = HitSpot::DoNotCheck,
          .hitDirection = HitDirection::DoNotCheck,
          .isAdditional = true,
          .hitPosition = first.hitPosition,
          .finalPower = Floor(power)};
}

}  // namespace

void Mark(AttackParam& attack, const PlayerServer& attacker) {
  for (const StatusEffect& effect : attacker.statusEffects) {
    // Circle skills act through their own blast when they are switched off. Most have a recipe for
    // a victim effect, so without this test normal attacks would carry it as well.
    if (!effect.enable || IsCircleSkill(effect.type)) continue;
    if (const auto mark = std::ranges::find(Marks, effect.type, &std::pair<Id, Attr>::first); mark != std::end(Marks)) {
      attack.Add(mark->second);
    } else if (effect.type >= Id::AdditionDamageAttack && effect.type <= Id::RatioBullet) {
      attack.hasAdditionEffect = true;
    } else if (const auto victimEffect = CreateVictimEffect(effect, attacker)) {
      attack.statusEffects.push_back(*victimEffect);
    }
  }
}

bool Infect(const AttackParam& attack, PlayerServer& victim) {
  bool stuns = false;
  for (const StatusEffect& effect : attack.statusEffects) {
    // Add refuses a createId that the victim already has. An attack that strikes the same victim
    // twice therefore neither doubles a status nor reports a second stun while the first is there.
    if (IsBadStatus(effect.type) && !Resists(victim) && victim.statusEffects.Add(effect))
      stuns |= effect.type == Id::Stun;
  }
  return stuns;
}

bool BeforeDamage(AttackParam& attack, PlayerServer& attacker, PlayerServer& victim) {
  if (!victim.IsEnemy()) Steal(attack, attacker, victim.status);
  if (attack.Has(Attr::PoisonBullet)) GiveBadStatus(Id::PoisonBullet, attacker, victim);
  if (attack.Has(Attr::DiarrheaBullet)) GiveBadStatus(Id::DiarrheaBullet, attacker, victim);
  if (attack.Has(Attr::DownMoveSpeedBullet)) GiveBadStatus(Id::DownMoveSpeedBullet, attacker, victim);
  return attack.Has(Attr::StunBullet) && GiveBadStatus(Id::StunBullet, attacker, victim);
}

float IgnoreGuardRate(const AttackParam& attack, const PlayerServer& attacker) {
  const bool pierces = attack.Has(Attr::Penetrate) || attack.Has(Attr::PenetrateButNotDraw);
  return pierces ? attacker.statusEffects.Strongest(Id::IgnoreGuardAttack) : 0;
}

void AfterDamage(AttackParam& attack, PlayerServer& attacker, std::optional<Life> life, DamageQueue& victimHits) {
  if (attack.Has(Attr::UpNormalAttackOneShot)) {
    // The gain itself comes from StatusEffectList::AttackRate; this call just spends the card,
    // hence the unused result. It has to come after the power of the hit is worked out.
    Use(attacker, Id::None, Id::UpNormalAttackBullet, [](const StatusEffect& effect) { return effect.Param(0); });
  }
  if (attack.hasAdditionEffect) {
    if (const auto rider = Use(attacker, Id::AdditionDamageAttack, Id::AdditionDamageBullet)) {
      victimHits.Add(SecondHit(attack, rider->AmountOf(float(attack.finalPower))));
    }
    // Without a `life` Use isn't called at all, so a chest doesn't spend a RatioBullet.
    if (const auto rider = life ? Use(attacker, Id::RatioAttack, Id::RatioBullet) : std::nullopt) {
      victimHits.Add(SecondHit(attack, rider->Param(1) * (rider->Choice(0) == 0 ? life->maxHp : life->hp)));
    }
  }
  const float absorbRate = attacker.statusEffects.Strongest(Id::HpStealAttack);
  if (life && absorbRate > 0 && attack.Has(Attr::HpStealAttack)) {
    attacker.Heal(absorbRate * float(attack.attackerDoHpDamage));
    attack.Add(Attr::HpStealDamager);
  }
}

int32_t ExtraGoldDrop(const AttackParam& attack, PlayerServer& attacker, int32_t victimGold) {
  if (!attack.Has(Attr::MoneyDropAttack)) return 0;
  const auto rider = Use(attacker, Id::MoneyDropAttack, Id::MoneyDropBullet);
  // The fraction is cut off, and the victim can't drop more than it has: 0.3 of 99 gold gives 29,
  // and a fixed 50 from a victim with 20 gives 20.
  return rider ? std::min(int32_t(rider->AmountOf(float(victimGold))), victimGold) : 0;
}

}  // namespace Qel::Battle::Riders
