/*
 * Defines what the kinds of status effects do on the server. The tables say which effect a rider
 * or a circle leaves on its victim, and with that which kinds count as bad statuses or circle
 * skills. SwitchStatusEffect does what belongs to the moment of going on or off: single heals,
 * thrown money, blasts and warps. StatusEffectTicker::Update ages the list and then gives the
 * doses of the kinds that act again and again. Poison, Burn, Diarrhea and HpHeal have one
 * countdown per kind, whereas the other repeating kinds keep their own time in `intervalTime`.
 */
#include "battle/status/StatusKinds.h"

#include "battle/attack/AttackServer.h"
#include "battle/drones/DroneServer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/player/roles/ReportedWay.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/weapons/Weapon.h"
#include "core/helpers/Numbers.h"

namespace Qel::Battle {

namespace {

using Id = Game::Skill::Id;

// The victim's effect takes `count` of the source's parameters, from `first` on. The next parameter is its duration.
struct VictimRecipe {
  Id source;
  Id victim;
  size_t first;
  size_t count;
};
// The circle kinds start later because their first parameter is the radius; CircleStun also skips
// its push force. CirclePoisonAttack thus hands on parameters 1 to 3 and lasts for parameter 4,
// the last index that MaxParams allows. IsBadStatus reads the victim column, so a new row also
// makes its victim kind a bad status.
constexpr VictimRecipe VictimRecipes[] = {
    {Id::PoisonAttack, Id::Poison, 0, 3},
    {Id::PoisonBullet, Id::Poison, 0, 3},
    {Id::CirclePoisonAttack, Id::Poison, 1, 3},
    {Id::BurnAttack, Id::Burn, 0, 3},
    {Id::DiarrheaAttack, Id::Diarrhea, 0, 3},
    {Id::DiarrheaBullet, Id::Diarrhea, 0, 3},
    {Id::StunAttack, Id::Stun, 0, 0},
    {Id::StunBullet, Id::Stun, 0, 0},
    {Id::CircleStun, Id::Stun, 2, 0},
    {Id::PaintAttack, Id::Paint, 0, 0},
    {Id::CirclePaint, Id::Paint, 1, 0},
    {Id::DownMoveSpeedAttack, Id::DownMoveSpeed, 0, 1},
    {Id::DownMoveSpeedBullet, Id::DownMoveSpeed, 0, 1},
    {Id::CircleDownMoveSpeedAttack, Id::DownMoveSpeed, 1, 1},
};

// Being listed here is what makes a kind a circle skill. EmitBlast looks its flag up without a
// check for a missing entry.
constexpr std::pair<Id, AttackAttr> CircleMarks[] = {
    {Id::CirclePush, AttackAttr::PushSkill},
    {Id::CircleStun, AttackAttr::StunBullet},
    {Id::CirclePoisonAttack, AttackAttr::PoisonBullet},
    {Id::CirclePaint, AttackAttr::PaintBullet},
    {Id::CircleDownMoveSpeedAttack, AttackAttr::DownMoveSpeedBullet},
    {Id::CircleGangSkillPowerStealAttack, AttackAttr::GangSkillPowerStealAttack},
};

// HasKind answers from this list alone, so a new kind has to be entered here as well.
constexpr Id Kinds[] = {
    // Buffs
    Id::UpAttack, Id::UpDefense, Id::UpRange, Id::UpNormalAttack, Id::UpNormalAttackBullet, Id::UpRobberyPower,
    Id::UpRobberyResist, Id::UpChaseSpeed, Id::UpMoveSpeed, Id::UpUnlockSpeed, Id::UpHeal, Id::UpShieldRepair,
    Id::UpBadStatusResist, Id::UpMoneyPickRange, Id::DecreaseFallDamage,
    // Guards
    Id::Guard, Id::Barriered, Id::DamageBarriered, Id::AimGuard,
    // Bad statuses and their riders
    Id::DownMoveSpeed, Id::DownMoveSpeedAttack, Id::DownMoveSpeedBullet, Id::CircleDownMoveSpeedAttack, Id::Poison,
    Id::PoisonAttack, Id::PoisonBullet, Id::CirclePoisonAttack, Id::Stun, Id::StunAttack, Id::StunBullet,
    Id::CircleStun, Id::Burn, Id::BurnAttack, Id::Paint, Id::PaintAttack, Id::CirclePaint, Id::Diarrhea,
    Id::DiarrheaAttack, Id::DiarrheaBullet,
    // Marks and heals
    Id::Overheat, Id::Marking, Id::Stealth, Id::Discovered, Id::HpHeal, Id::BadStatusHeal, Id::StaminaHeal,
    // Riders on hits, and blasts
    Id::IgnoreGuardAttack, Id::HpStealAttack, Id::MoneyDropAttack, Id::MoneyDropBullet, Id::AdditionDamageAttack,
    Id::AdditionDamageBullet, Id::RatioAttack, Id::RatioBullet, Id::StaminaStealAttack, Id::StaminaStealBullet,
    Id::GangSkillPowerStealBullet, Id::CircleGangSkillPowerStealAttack, Id::CirclePush, Id::BlackholeBullet,
    // Movement and money
    Id::WarpBullet, Id::ThrowMoneyAround, Id::MoneyCollection};

// Of several effects of such a kind, only the strongest acts.
constexpr Id TickingKinds[] = {Id::Poison, Id::Burn, Id::Diarrhea, Id::HpHeal};

bool IsOneOf(Id type, std::initializer_list<Id> kinds) { return std::ranges::count(kinds, type) > 0; }

float PowerOfTick(const StatusEffect& effect, const PlayerShared& carrier) {
  // Rounded up, so a small share still costs something: 0.05 of 30 gold is 1.5 and becomes 2.
  // Without gold a share gives 0, and the ticker passes the effect over.
  if (effect.type == Id::Diarrhea) return float(Ceil(effect.AmountOf(float(carrier.status.gold.Value()))));
  const float power = effect.AmountOf(float(carrier.status.maxHp.Value()));
  // A poison or a burn does at least 1, so a tiny share of a small maxHp still hurts. A heal is
  // left as it is.
  return effect.type == Id::HpHeal ? power : std::max(power, 1.0f);
}

// The hit of a poison or a burn.
AttackParam DoseOf(const StatusEffect& effect, float power) {
  // The hit goes in the name of whoever made the effect, not of the carrier.
  AttackParam dose{.ownerObjectId = effect.ownerId,
                   .senderObjectId = effect.senderId,
                   .power = power,
                   .damageReaction = AttackReaction::NoReaction,
                   .hitSpot = HitSpot::DoNotCheck};
  dose.Add(effect.type == Id::Poison ? AttackAttr::Poison : AttackAttr::Burn, AttackAttr::NotCalculateGuardBuff,
           AttackAttr::PenetrateButNotDraw);
  return dose;
}

// Team mates within its range hand over gold, unless they collect too. Its parameters: type, value, interval, range.
void CollectMoney(const StatusEffect& effect, PlayerServer& carrier) {
  DamageQueue remittances;
  for (const Ref<PlayerServer>& mate : carrier.battleServer->players) {
    // This also passes over the carrier itself, which has the collecting effect enabled.
    if (mate->TeamId() != carrier.TeamId() || mate->statusEffects.Has(Id::MoneyCollection)) continue;
    if (glm::distance(mate->GetOwnerPosition(), carrier.GetOwnerPosition()) > effect.Param(3)) continue;
    const int32_t gold = mate->status.gold.Value();
    // Rounded up, but not above what the mate has: 0.1 of 25 gold is 2.5 and becomes 3, while a
    // fixed 50 from a mate with 20 takes 20.
    const int32_t amount = std::min(Ceil(effect.AmountOf(float(gold))), gold);
    if (amount < 1) continue;
    mate->status.AddGold(-amount);
    carrier.status.AddGold(amount);
    remittances.Add(AttackParam{.ownerObjectId = mate->GetObjectId(),
                                .senderObjectId = mate->GetObjectId(),
                                .gold = amount,
                                .damageReaction = AttackReaction::NoReaction});
  }
  if (!remittances.IsEmpty()) carrier.battleServer->SendDamage(carrier.GetObjectId(), remittances);
}

// One dose of a kind that acts again and again.
void Tick(const StatusEffect& effect, PlayerServer& carrier) {
  switch (effect.type) {
    case Id::Poison:
    case Id::Burn: return carrier.ApplyAttacked(DoseOf(effect, PowerOfTick(effect, carrier)));
    case Id::Diarrhea: {
      // A fixed amount may be larger than what the carrier still has.
      const int32_t amount = std::min(int32_t(PowerOfTick(effect, carrier)), carrier.status.gold.Value());
      carrier.DropGold(amount, 1, {}, BattleParams().teamBattle.leakThrow);
      if (const auto owner = carrier.battleServer->GetPlayer(effect.ownerId)) owner->result.enemyDroppedGold += amount;
      return;
    }
    case Id::HpHeal: return carrier.Heal(PowerOfTick(effect, carrier));
    case Id::StaminaHeal: return carrier.status.AddStamina(effect.AmountOf(float(carrier.status.maxStamina.Value())));
    case Id::MoneyCollection: return CollectMoney(effect, carrier);
    case Id::BadStatusHeal:
      for (StatusEffect& other : carrier.statusEffects) {
        // Marks the status as over and doesn't remove it, because Update may be walking through
        // this same list. The next Advance takes it out.
        if (IsBadStatus(other.type) && !other.IsInfinite()) other.timeCount = other.duration;
      }
      return;
    default: return;
  }
}

// The seconds between two doses. With 0 or less, a heal acts once when it is switched on, and a bad status in every
// frame.
float IntervalOf(const StatusEffect& effect) { return effect.Param(effect.type == Id::BadStatusHeal ? 0 : 2); }

void EmitBlast(const StatusEffect& circle, PlayerServer& carrier) {
  constexpr float Seconds = 0.5f;
  // For the other circles the second parameter is no force; for CirclePoisonAttack, for example,
  // it is the type of the poison.
  const bool pushes = IsOneOf(circle.type, {Id::CirclePush, Id::CircleStun});
  AttackParam blast{
      .ownerObjectId = carrier.GetObjectId(),
      .senderObjectId = carrier.GetObjectId(),
      .power = 1,
      .damageReaction = circle.type == Id::CirclePaint ? AttackReaction::NoReaction : AttackReaction::KnockBack,
      .force = {0, 0, pushes ? circle.Param(1) : 0},
      .hitSpot = HitSpot::DoNotCheck,
      .range = circle.Param(0)};
  blast.Add(std::ranges::find(CircleMarks, circle.type, &std::pair<Id, AttackAttr>::first)->second);
  // The victim's effect is made once for the whole blast, so all who are hit get copies with one
  // createId, and nobody can take it twice at a time.
  if (const auto victimEffect = CreateVictimEffect(circle, carrier)) blast.statusEffects.push_back(*victimEffect);

  if (circle.type == Id::CircleGangSkillPowerStealAttack) {
    // A rider that lasts as long as the blast does the stealing. It belongs to no card, so no hit ends it.
    carrier.statusEffects.Add(
        MakeStatusEffect(carrier, Id::GangSkillPowerStealBullet, Seconds, {circle.Param(1), circle.Param(2)}));
  }

  const Ref<AttackServer> volume = carrier.TakeVolume(std::move(blast));
  volume->SetShapeCylinderForCircleSkill(carrier.HeadPosition() + Axis::Up * 0.25f, circle.Param(0));
  volume->SetDuration(Seconds);
}

void ThrowMoney(const StatusEffect& effect, PlayerServer& carrier) {
  // The clamp keeps the sum within what the carrier has, and the fraction is cut off: 0.5 of 101
  // gold throws 50.
  const int32_t total = int32_t(Clamp01(effect.Param(0)) * float(carrier.status.gold.Value()));
  carrier.ScatterGold(total, int32_t(effect.Param(4)), Axis::Forward,
                      {.force = effect.Param(1), .pitchMin = effect.Param(2), .pitchMax = effect.Param(3)});
}

}  // namespace

StatusEffect MakeStatusEffect(const PlayerShared& maker, Id type, float duration, std::initializer_list<float> params) {
  StatusEffect effect;
  effect.type = type;
  // Each call draws a new id, so two effects made from the same source can stand side by side in
  // one list. `slotIndex` stays -1, which means no card.
  effect.createId = maker.battle->battleServer->NextStatusEffectId();
  effect.ownerId = effect.senderId = maker.GetObjectId();
  effect.duration = duration;
  effect.enable = true;
  effect.SetParams(params);
  return effect;
}

bool HasKind(Id type) { return std::ranges::count(Kinds, type) > 0; }

// Whatever one player can do to another.
bool IsBadStatus(Id type) { return std::ranges::count(VictimRecipes, type, &VictimRecipe::victim) > 0; }

bool IsCircleSkill(Id type) { return std::ranges::count(CircleMarks, type, &std::pair<Id, AttackAttr>::first) > 0; }

float EffectCircleRadius(Id type, std::span<const float> params) {
  // Guards both reads below, as a warp needs the second parameter, its greatest distance.
  if (params.size() < 2) return 0;
  if (IsCircleSkill(type) || type == Id::Marking) return params[0];
  // The effect widens the usual range and doesn't replace it: with a usual 3 and a parameter of 2
  // the radius is 5.
  if (type == Id::UpMoneyPickRange) return BattleParams().common.goldPickDistance + params[0];
  return type == Id::WarpBullet ? params[1] : 0;
}

std::optional<StatusEffect> CreateVictimEffect(const StatusEffect& source, const PlayerServer& maker) {
  const auto recipe = std::ranges::find(VictimRecipes, source.type, &VictimRecipe::source);
  if (recipe == std::end(VictimRecipes)) return std::nullopt;
  std::array<float, StatusEffect::MaxParams> params{};
  for (size_t i = 0; i < recipe->count; ++i) params[i] = source.Param(recipe->first + i);

  // A PoisonBullet with 0, 0.05, 2 and 10 becomes a Poison with 0, 0.05 and 2 that lasts 10
  // seconds. If the source has no parameter for the duration, it is 0, and the first Advance
  // removes the effect.
  StatusEffect effect = MakeStatusEffect(maker, recipe->victim, source.Param(recipe->first + recipe->count));
  effect.SetParams(std::span(params).first(recipe->count));
  return effect;
}

bool CanEmit(Id type, const PlayerShared& carrier) {
  // These kinds depend on the weapon in hand and not on the rules for skills. Without a weapon
  // they can't be emitted.
  if (IsOneOf(type, {Id::PoisonAttack, Id::BurnAttack, Id::StunAttack, Id::DownMoveSpeedAttack, Id::DiarrheaAttack,
                     Id::PoisonBullet, Id::DiarrheaBullet, Id::DownMoveSpeedBullet, Id::IgnoreGuardAttack})) {
    const Ref<Weapon> weapon = carrier.status.CurrentWeapon();
    return weapon && weapon->Data().enchantType == WeaponData::EnchantType::All;
  }
  return carrier.CanUseSkill() && carrier.battle->rule->CanUseSkill();
}

void SwitchStatusEffect(PlayerServer& carrier, int32_t createId, bool on) {
  StatusEffect* listed = carrier.statusEffects.FindByCreateId(createId);
  // A repeated switch to the same state ends here, so a blast or a throw happens once per change.
  if (!listed || std::exchange(listed->enable, on) == on) return;
  listed->intervalTime = 0;
  // The switch itself still counts for a knocked-out carrier; what would follow from it is left
  // out.
  if (carrier.IsKnockOut()) return;

  const StatusEffect effect = *listed;  // the list may change below
  if (on) {
    if (IsOneOf(effect.type, {Id::HpHeal, Id::StaminaHeal, Id::BadStatusHeal}) && IntervalOf(effect) <= 0)
      Tick(effect, carrier);
    if (effect.type == Id::ThrowMoneyAround) ThrowMoney(effect, carrier);
  } else if (IsCircleSkill(effect.type)) {
    EmitBlast(effect, carrier);
  } else if (effect.type == Id::WarpBullet) {
    constexpr float LongestRun = 8;  // since the card began, when the client chose the place
    // The client moves the player by itself and reports the new place. The allowance covers the
    // warp's greatest distance plus the way run in the meantime.
    carrier.reportedWay->AllowJump(effect.Param(1) + LongestRun);
    if (carrier.GetState() == PlayerStateId::GangAction) carrier.SetState(PlayerStateId::Idle);
  }
}

void StatusEffectTicker::Update(PlayerServer& carrier, float deltaTime) {
  StatusEffectList& effects = carrier.statusEffects;
  // Comes first, so that an effect whose time has just run out gives no further dose.
  effects.Advance(deltaTime);
  if (carrier.IsKnockOut()) return;

  std::array<const StatusEffect*, std::size(TickingKinds)> strongest{};
  for (StatusEffect& effect : effects) {
    // Heals without an interval have acted in SwitchStatusEffect already. Bad statuses without one
    // go on, and are due in every frame.
    if (!effect.enable || (IntervalOf(effect) <= 0 && !IsBadStatus(effect.type))) continue;
    if (const auto kind = std::ranges::find(TickingKinds, effect.type); kind != std::end(TickingKinds)) {
      // The index in `strongest` is the kind's place in TickingKinds, as it is for
      // `secondsUntilTick` in IsDue. The dose waits until the loop is through, since a stronger
      // effect may still follow.
      const StatusEffect*& best = strongest[kind - TickingKinds];
      if (PowerOfTick(effect, carrier) > (best ? PowerOfTick(*best, carrier) : 0)) best = &effect;
    } else if (IsOneOf(effect.type, {Id::StaminaHeal, Id::BadStatusHeal, Id::MoneyCollection}) &&
               (effect.intervalTime += deltaTime) >= IntervalOf(effect)) {
      // Subtracting keeps the remainder, so the rhythm doesn't drift: at an interval of 1, a time
      // of 1.03 goes on from 0.03.
      effect.intervalTime -= IntervalOf(effect);
      Tick(effect, carrier);
    }
  }

  for (const StatusEffect* effect : strongest) {
    if (effect && IsDue(*effect, deltaTime)) Tick(*effect, carrier);
  }
}

bool StatusEffectTicker::IsDue(const StatusEffect& strongest, float deltaTime) {
  static_assert(std::tuple_size_v<decltype(secondsUntilTick)> == std::size(TickingKinds));
  // The countdown belongs to the kind, not to the effect. When another poison becomes the
  // strongest, it takes over the running countdown and can't force an early dose.
  float& secondsLeft = secondsUntilTick[std::ranges::find(TickingKinds, strongest.type) - TickingKinds];
  if ((secondsLeft -= deltaTime) > 0) return false;
  // With 0.02 left, a frame of 0.05 and an interval of 1, the next dose is due in 0.97. The floor
  // of 0 keeps missed doses from piling up after a long frame: at most one is given per call.
  secondsLeft = std::max(0.0f, secondsLeft + IntervalOf(strongest));
  return true;
}

void StatusEffectTicker::Update(DroneServer& carrier, float deltaTime) {
  carrier.statusEffects.Advance(deltaTime);
  // Measured against the drone's own maxHp, without the minimum of 1 that PowerOfTick sets for
  // players. Null counts as 0, so an effect without power is never picked.
  const auto powerOf = [&](const StatusEffect* effect) { return effect ? effect->AmountOf(float(carrier.maxHp)) : 0; };
  // Other kinds on a drone just age and expire here.
  for (const Id kind : {Id::Poison, Id::Burn}) {
    const StatusEffect* strongest = nullptr;
    for (const StatusEffect& effect : carrier.statusEffects) {
      if (effect.enable && effect.type == kind && powerOf(&effect) > powerOf(strongest)) strongest = &effect;
    }
    if (strongest && IsDue(*strongest, deltaTime)) carrier.ApplyAttacked(DoseOf(*strongest, powerOf(strongest)));
  }
}

}  // namespace Qel::Battle
