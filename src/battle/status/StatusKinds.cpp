#include "battle/status/StatusKinds.h"

#include "battle/attack/AttackServer.h"
#include "battle/drones/DroneServer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/weapons/Weapon.h"
#include "core/helpers/Numbers.h"

namespace Qel::Battle {

namespace {

using Id = Game::Skill::Id;

// The source's parameters from `first` on are the victim's, and the one after them is its duration.
struct VictimRecipe {
  Id source;
  Id victim;
  size_t first;
  size_t count;
};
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

constexpr std::pair<Id, AttackAttr> CircleMarks[] = {
    {Id::CirclePush, AttackAttr::PushSkill},
    {Id::CircleStun, AttackAttr::StunBullet},
    {Id::CirclePoisonAttack, AttackAttr::PoisonBullet},
    {Id::CirclePaint, AttackAttr::PaintBullet},
    {Id::CircleDownMoveSpeedAttack, AttackAttr::DownMoveSpeedBullet},
    {Id::CircleGangSkillPowerStealAttack, AttackAttr::GangSkillPowerStealAttack},
};

constexpr Id TickingKinds[] = {Id::Poison, Id::Burn, Id::Diarrhea, Id::HpHeal};

bool IsOneOf(Id type, std::initializer_list<Id> kinds) { return std::ranges::count(kinds, type) > 0; }

float PowerOfTick(const StatusEffect& effect, const PlayerShared& carrier) {
  if (effect.type == Id::Diarrhea) return float(Ceil(effect.AmountOf(float(carrier.status.gold.Value()))));
  const float power = effect.AmountOf(float(carrier.status.maxHp.Value()));
  return effect.type == Id::HpHeal ? power : std::max(power, 1.0f);
}

// The hit of a poison or a burn.
AttackParam DoseOf(const StatusEffect& effect, float power) {
  AttackParam dose{.ownerObjectId = effect.ownerId,
                   .senderObjectId = effect.senderId,
                   .power = power,
                   .damageReaction = AttackReaction::NoReaction,
                   .hitSpot = HitSpot::DoNotCheck};
  dose.Add(effect.type == Id::Poison ? AttackAttr::Poison : AttackAttr::Burn, AttackAttr::NotCalculateGuardBuff,
           AttackAttr::PenetrateButNotDraw);
  return dose;
}

// One dose of a kind that acts again and again.
void Tick(const StatusEffect& effect, PlayerServer& carrier) {
  switch (effect.type) {
    case Id::Poison:
    case Id::Burn: return carrier.ApplyAttacked(DoseOf(effect, PowerOfTick(effect, carrier)));
    case Id::Diarrhea: {
      const int32_t amount = std::min(int32_t(PowerOfTick(effect, carrier)), carrier.status.gold.Value());
      carrier.DropGold(amount, 1, {}, BattleParams().teamBattle.leakThrow);
      if (const auto owner = carrier.battleServer->GetPlayer(effect.ownerId)) owner->result.enemyDroppedGold += amount;
      return;
    }
    case Id::HpHeal: return carrier.Heal(PowerOfTick(effect, carrier));
    case Id::StaminaHeal: return carrier.status.AddStamina(effect.AmountOf(float(carrier.status.maxStamina.Value())));
    case Id::BadStatusHeal:
      for (StatusEffect& other : carrier.statusEffects) {
        if (IsBadStatus(other.type) && !other.IsInfinite()) other.timeCount = other.duration;
      }
      return;
    default: return;
  }
}

// 0 or less: it acts once, when it is switched on.
float IntervalOf(const StatusEffect& effect) { return effect.Param(effect.type == Id::BadStatusHeal ? 0 : 2); }

void EmitBlast(const StatusEffect& circle, PlayerServer& carrier) {
  constexpr float Seconds = 0.5f;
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
  if (const auto victimEffect = CreateVictimEffect(circle, carrier)) blast.statusEffects.push_back(*victimEffect);

  if (circle.type == Id::CircleGangSkillPowerStealAttack) {
    // A rider that lasts as long as the blast does the stealing. It belongs to no card, so no hit ends it.
    StatusEffect steal;
    steal.type = Id::GangSkillPowerStealBullet;
    steal.createId = carrier.battleServer->NextStatusEffectId();
    steal.ownerId = steal.senderId = carrier.GetObjectId();
    steal.SetParams(circle.Params().subspan(1));
    steal.duration = Seconds;
    steal.enable = true;
    carrier.statusEffects.Add(steal);
  }

  const Ref<AttackServer> volume = carrier.TakeVolume(std::move(blast));
  volume->SetShapeCylinderForCircleSkill(carrier.HeadPosition() + Axis::Up * 0.25f, circle.Param(0));
  volume->SetDuration(Seconds);
}

void ThrowMoney(const StatusEffect& effect, PlayerServer& carrier) {
  const int32_t total = int32_t(Clamp01(effect.Param(0)) * float(carrier.status.gold.Value()));
  carrier.ScatterGold(total, int32_t(effect.Param(4)), Axis::Forward,
                      {.force = effect.Param(1), .pitchMin = effect.Param(2), .pitchMax = effect.Param(3)});
}

}  // namespace

bool IsBadStatus(Id type) {
  return IsOneOf(type, {Id::DownMoveSpeed, Id::Stun, Id::Paint, Id::Poison, Id::Burn, Id::Diarrhea});
}

bool IsCircleSkill(Id type) { return std::ranges::count(CircleMarks, type, &std::pair<Id, AttackAttr>::first) > 0; }

float EffectCircleRadius(Id type, std::span<const float> params) {
  if (params.size() < 2) return 0;
  if (IsCircleSkill(type) || type == Id::Marking) return params[0];
  if (type == Id::UpMoneyPickRange) return BattleParams().common.goldPickDistance + params[0];
  return type == Id::WarpBullet ? params[1] : 0;
}

std::optional<StatusEffect> CreateVictimEffect(const StatusEffect& source, const PlayerServer& maker) {
  const auto recipe = std::ranges::find(VictimRecipes, source.type, &VictimRecipe::source);
  if (recipe == std::end(VictimRecipes)) return std::nullopt;
  std::array<float, StatusEffect::MaxParams> params{};
  for (size_t i = 0; i < recipe->count; ++i) params[i] = source.Param(recipe->first + i);

  StatusEffect effect;
  effect.type = recipe->victim;
  effect.createId = maker.battleServer->NextStatusEffectId();
  effect.ownerId = effect.senderId = maker.GetObjectId();
  effect.SetParams(std::span(params).first(recipe->count));
  effect.duration = source.Param(recipe->first + recipe->count);
  effect.enable = true;
  return effect;
}

bool CanEmit(Id type, const PlayerShared& carrier) {
  if (IsOneOf(type, {Id::PoisonAttack, Id::BurnAttack, Id::StunAttack, Id::DownMoveSpeedAttack, Id::DiarrheaAttack,
                     Id::PoisonBullet, Id::DiarrheaBullet, Id::DownMoveSpeedBullet, Id::IgnoreGuardAttack})) {
    const Weapon* weapon = carrier.status.CurrentWeapon();
    return weapon && weapon->Data().enchantType == WeaponData::EnchantType::All;
  }
  return carrier.CanUseSkill() && carrier.battle->rule->CanUseSkill();
}

void SwitchStatusEffect(PlayerServer& carrier, int32_t createId, bool on) {
  StatusEffect* listed = carrier.statusEffects.FindByCreateId(createId);
  if (!listed || std::exchange(listed->enable, on) == on) return;
  listed->intervalTime = 0;
  if (carrier.IsKnockOut()) return;

  const StatusEffect effect = *listed;  // the list may change below
  if (on) {
    if (IsOneOf(effect.type, {Id::HpHeal, Id::StaminaHeal, Id::BadStatusHeal}) && IntervalOf(effect) <= 0)
      Tick(effect, carrier);
    if (effect.type == Id::ThrowMoneyAround) ThrowMoney(effect, carrier);
  } else if (IsCircleSkill(effect.type)) {
    EmitBlast(effect, carrier);
  } else if (effect.type == Id::WarpBullet && carrier.GetState() == PlayerStateId::GangAction) {
    carrier.SetState(PlayerStateId::Idle);
  }
}

void StatusEffectTicker::Update(PlayerServer& carrier, float deltaTime) {
  StatusEffectList& effects = carrier.statusEffects;
  effects.Advance(deltaTime);
  if (carrier.IsKnockOut()) return;

  std::array<const StatusEffect*, std::size(TickingKinds)> strongest{};
  for (StatusEffect& effect : effects) {
    if (!effect.enable || IntervalOf(effect) <= 0) continue;
    if (const auto kind = std::ranges::find(TickingKinds, effect.type); kind != std::end(TickingKinds)) {
      const StatusEffect*& best = strongest[kind - TickingKinds];
      if (PowerOfTick(effect, carrier) > (best ? PowerOfTick(*best, carrier) : 0)) best = &effect;
    } else if (IsOneOf(effect.type, {Id::StaminaHeal, Id::BadStatusHeal}) &&
               (effect.intervalTime += deltaTime) >= IntervalOf(effect)) {
      effect.intervalTime -= IntervalOf(effect);
      Tick(effect, carrier);
    }
  }

  for (size_t i = 0; i < strongest.size(); ++i) {
    if (!strongest[i] || (secondsUntilTick[i] -= deltaTime) > 0) continue;
    secondsUntilTick[i] += IntervalOf(*strongest[i]);
    Tick(*strongest[i], carrier);
  }
}

void StatusEffectTicker::Update(DroneServer& carrier, float deltaTime) {
  carrier.statusEffects.Advance(deltaTime);
  const auto powerOf = [&](const StatusEffect* effect) { return effect ? effect->AmountOf(float(carrier.maxHp)) : 0; };
  for (const Id kind : {Id::Poison, Id::Burn}) {
    const StatusEffect* strongest = nullptr;
    for (const StatusEffect& effect : carrier.statusEffects) {
      if (effect.enable && effect.type == kind && powerOf(&effect) > powerOf(strongest)) strongest = &effect;
    }
    float& secondsLeft = secondsUntilTick[std::ranges::find(TickingKinds, kind) - TickingKinds];
    if (!strongest || IntervalOf(*strongest) <= 0 || (secondsLeft -= deltaTime) > 0) continue;
    secondsLeft += IntervalOf(*strongest);
    carrier.ApplyAttacked(DoseOf(*strongest, powerOf(strongest)));
  }
}

}  // namespace Qel::Battle
