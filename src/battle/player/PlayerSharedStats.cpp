// A player's life, attack and speed, and what its hits earn it.

#include "actor/Actor.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/status/Card.h"
#include "battle/weapons/Weapon.h"
#include "core/game/Card.h"
#include "core/helpers/Numbers.h"
#include "proto/tables/BulletData.pb.h"

namespace Qel {

namespace {

// Factors on a gang's base values. Bonuses add up; they don't multiply.
struct StatRates {
  // A bonus for a type without a case here is dropped in silence, so a new parameter type needs
  // its own case.
  void Add(int32_t paramType, float bonus) {
    using enum Game::Card::ParamType;
    switch (static_cast<Game::Card::ParamType>(paramType)) {
      case Attack: attack += bonus; break;
      case Life: life += bonus; break;
      case GA: stamina += bonus; break;
      case Speed: speed += bonus; break;
      case RobberyPower: robbery += bonus; break;
      case None: break;
    }
  }

  // The main parameter has a starting value plus a share for each level; the sub parameter has the
  // share alone. With an initial 0.1, adds of 0.02 and 0.01 and level 3, the card gives 0.16 and
  // 0.03. A card without data gives nothing.
  void Add(const Battle::Card& card) {
    if (!card.data) return;
    const float level = float(card.cardLevel);
    Add(card.data->mainparamtype(), card.data->mainparaminitial() + card.data->mainparamadd() * level);
    Add(card.data->subparamtype(), card.data->subparamadd() * level);
  }

  // The rates start at 1, the plain base value, so two bonuses of 0.2 and 0.1 make 1.3.
  float life = 1, stamina = 1, attack = 1, robbery = 1, speed = 1;
};

StatRates RatesOf(const PlayerShared& player) {
  StatRates rates;
  const ActionSettings::Ability& ability = player.actionSettings->ability;
  const Ref<Weapon> weapon = player.status.CurrentWeapon();
  // The emptier the weapon, the stronger the attack: with 3 of 12 rounds left and a rate of 0.4,
  // the bonus is 0.75 * 0.4 = 0.3. The test of AmmoMax keeps the division from having a zero below
  // it.
  if (ability.type == GangAbilityType::OverheatPower && weapon && weapon->AmmoMax() > 0) {
    rates.attack += (1 - float(weapon->ammo) / float(weapon->AmmoMax())) * ability.rate;
  }
  if (ability.type == GangAbilityType::MoneyBoost && player.status.abilityLeftTime > 0) rates.speed += ability.rate;
  for (const Own<Battle::Card>& card : player.cards) rates.Add(*card);

  // Level 1 earns nothing, and the max keeps level 0 from costing anything. At level 4 with a rate
  // of 0.05, life and attack each gain 0.15.
  const float levelBonus = BattleParams().teamBattle.levelUpRate * float(std::max(0, player.status.level.Value() - 1));
  rates.life += levelBonus;
  rates.attack += levelBonus;
  return rates;
}

StatRates ComputerRatesOf(const PlayerShared& player) {
  // Outside the server all rates stay 1. This test must come before the cast, which holds only for
  // a server object.
  if (!player.IsServerObject()) return {};
  const PlayerServer::ComputerRates rates = static_cast<const PlayerServer&>(player).GetComputerRates();
  return {.life = rates.life, .attack = rates.attack, .robbery = rates.robbery};
}

// UpdateAbility can recompute these values again and again, so an equal value is not assigned a
// second time.
template <class T>
void SetIfChanged(ReactiveProperty<T>& property, T value) {
  if (property.Value() != value) property.SetValue(value);
}

}  // namespace

void PlayerShared::UpdateChangeableStatus() {
  // The computer's fighters are balanced by the server, which sends their values.
  const bool isComputer = IsEnemy() || IsBot();
  // A client works out a computer fighter's values just once, while its maximum life is still 0,
  // so that it has something to show. Later calls would overwrite what the server has sent.
  if (isComputer && IsClient() && status.maxHp.Value() != 0) return;

  const StatRates rates = isComputer ? ComputerRatesOf(*this) : RatesOf(*this);
  const ActionSettings::Character& base = CharacterSettings();
  // Life, stamina and attack become whole numbers, rounded down: a base attack of 55 at a rate of
  // 1.25 gives 68, not 68.75. Robbery and speed stay rates.
  SetIfChanged(status.maxHp, Floor(rates.life * float(base.hp)));
  SetIfChanged(status.maxStamina, Floor(rates.stamina * float(base.stamina)));
  SetIfChanged(status.attack, Floor(rates.attack * float(base.attack)));
  SetIfChanged(status.robberyPower, rates.robbery);
  SetIfChanged(status.speed, rates.speed);

  // Only the ends of the timers change; the time already counted is kept.
  status.autoHealStartTime.max = base.autoHealStartTime;
  status.autoStaminaRepairStartTime.max = base.autoStaminaRepairStartTime;
  status.autoGoldDropPowerDecreaseStartTime.max = base.autoGoldDropRateDecreaseStartTime;
}

// Current life grows by as much as the maximum does, so the missing amount stays the same: 600 of
// 1000 becomes 700 of 1100. The old maximum has to be read before the update. A knocked-out player
// gets no life here, or a level-up would bring it above zero.
void PlayerShared::OnChangedLevel() {
  const int32_t before = status.maxHp.Value();
  UpdateChangeableStatus();
  if (!IsKnockOut()) status.hp.SetValue(status.hp.Value() + float(status.maxHp.Value() - before));
}

// The time runs down before the rates are worked out, so a MoneyBoost loses its speed in the same
// step in which its time reaches 0. The rates of these two abilities move with time or ammunition,
// which is why they are recomputed here on every call.
void PlayerShared::UpdateAbility(float deltaTime) {
  status.abilityLeftTime = std::max(0.0f, status.abilityLeftTime - deltaTime);
  const GangAbilityType type = actionSettings->ability.type;
  if (type == GangAbilityType::MoneyBoost || type == GangAbilityType::OverheatPower) UpdateChangeableStatus();
}

// Returns true only in the step that fills the timer, so healing begins once per filling. In cover
// the steps are scaled to fill it in `inCover` seconds: with a maximum of 6 and 3 in cover, time
// counts double. A cover time of 0 or less turns this off.
bool PlayerShared::AdvanceHealTimer(float deltaTime) {
  RangedFloat& timer = status.autoHealStartTime;
  const float inCover = CharacterSettings().autoHealStartTimeInCover;
  const bool wasFull = timer.value >= timer.max;
  timer.value += flag.isCrouch.Value() && inCover > 0 ? deltaTime * timer.max / inCover : deltaTime;
  return timer.Clamp() >= timer.max && !wasFull;
}

float PlayerShared::DodgeIncreaseAttackRate() const {
  return dodgeIncreaseAttackTimeCount > 0 ? actionSettings->dodge.dodgeIncreaseAttackRate : 0;
}

Battle::Card* PlayerShared::GetCard(int32_t slotIndex) const {
  // A negative slot turns into a huge unsigned number, so this one comparison rejects both ends.
  return size_t(slotIndex) < cards.size() ? cards[slotIndex].Get() : nullptr;
}

// Gang skills never carry a card effect. Other attacks depend on their weapon's enchant type, and
// an attack for which no weapon is found is allowed.
bool PlayerShared::IsAbleToApplyCardEffect(const AttackParam& attack) const {
  if (attack.Has(AttackAttr::GangSkill)) return false;
  const Ref<Weapon> weapon = attack.Has(AttackAttr::GangAction) ? status.gangAction.Get() : status.CurrentWeapon();
  return !weapon || weapon->Data().enchantType != WeaponData::EnchantType::None;
}

// --- Hits ---

Weapon* PlayerShared::WeaponOf(const AttackParam& attack) const {
  // Callers must expect null: for a gang skill, for an attack that isn't a blow, and for an empty
  // slot.
  if (attack.Has(AttackAttr::GangSkill) || !attack.IsBlow()) return nullptr;
  // The order decides when an attack has both attributes: a gang action wins over a melee attack.
  return attack.Has(AttackAttr::GangAction)    ? status.gangAction.Get()
         : attack.Has(AttackAttr::MeleeAttack) ? status.meleeAttack.Get()
                                               : status.CurrentWeapon().Get();
}

void PlayerShared::OnAttackHit(const AttackParam& attack, AimTarget& target) {
  if (Weapon* weapon = WeaponOf(attack)) weapon->OnAttackHit(attack, target);
}

std::string_view PlayerShared::HitSePath(const AttackParam& attack) const {
  if (const Weapon* weapon = WeaponOf(attack)) return weapon->Data().hitSePath;
  if (attack.Has(AttackAttr::GangSkill) && status.gangSkill) return status.gangSkill->Data().hitSePath;
  return {};
}

// The listeners hear of the damage even when there is no attack to describe it; the state does
// not. They run before the state is looked up, so a state that they set is the one that gets the
// attack.
void PlayerShared::OnDamageFromEnemy(const AttackParam* attack) {
  onDamageFromEnemy(*this, attack);
  if (PlayerState* current = CurrentState(); current && attack) current->OnDamage(*attack);
}

// False means that the reaction has no state of its own and the current one goes on.
bool PlayerShared::EnterHitState(AttackReaction reaction) {
  switch (reaction) {
    case AttackReaction::KnockBack: SetState(State::KnockBack); return true;
    case AttackReaction::Down: SetState(State::Knockdown); return true;
    case AttackReaction::Upper: SetState(State::Upper); return true;
    default: return false;
  }
}

// Turns the direction into the player's own space and then into angles in units of half a turn. A
// push along its forward axis gives 0, one to the side 0.5 or -0.5, and one straight back 1. A
// zero direction has no angle, so it counts as straight back.
void PlayerShared::SetDamage(const Vec3& direction) {
  const Vec3 local = direction == Vec3() ? Vec3(0, 0, -1) : glm::inverse(GetOwnerRotation()) * direction;
  actor->SetDamage(std::atan2(local.y, 1.0f) / Pi, std::atan2(local.x, local.z) / Pi, state != State::Knockdown);
}

}  // namespace Qel
