// How a server's player takes a hit, loses gold and is knocked out.

#include "actor/Actor.h"
#include "battle/ai/PlayerIntelligence.h"
#include "battle/attack/AttackServer.h"
#include "battle/attack/DamageRules.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/status/Riders.h"
#include "core/helpers/Numbers.h"
#include "core/helpers/Vectors.h"
#include "engine/base/Random.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"

namespace Qel {

namespace {

// 0 unless the player has that ability.
float AbilityRate(const PlayerShared& player, GangAbilityType type) {
  // A player has a single ability type, so callers can add or multiply the result without asking
  // which one it is.
  const ActionSettings::Ability& ability = player.actionSettings->ability;
  return ability.type == type ? ability.rate : 0;
}

// The match is a case-sensitive part of the object's name, and the first in the span's order wins.
Ref<Collider> FindNamed(std::span<const Ref<Collider>> colliders, std::string_view word) {
  for (const Ref<Collider>& collider : colliders) {
    if (collider->object->name.find(word) != std::string::npos) return collider;
  }
  return nullptr;
}

// The cosine is negative when the attack flies against the victim's gaze. With both thresholds at
// 0.5, -0.8 is a front attack and 0.8 a back attack, while 0.2 keeps the direction that the attack
// came with.
HitDirection JudgeDirection(const AttackParam& attack, const PlayerShared& victim) {
  const ActionSettings::Character& character = victim.CharacterSettings();
  const float cosine = glm::dot(victim.GetOwnerRotation() * Axis::Forward, attack.Direction());
  if (cosine < -character.frontAttackHitThreshold) return HitDirection::FrontAttack;
  return cosine > character.backAttackHitThreshold ? HitDirection::BackAttack : attack.hitDirection;
}

// Along the attack, or else away from its centre.
Vec3 PushDirection(const AttackParam& attack, const PlayerShared& victim) {
  const Vec3 away =
      attack.to != attack.from ? attack.to - attack.from : victim.CenterPosition() - attack.CurrentPosition();
  // Height is dropped so that the push stays level. An attack from straight above leaves nothing,
  // and then the victim is pushed backwards, which spares LookRotation in React a zero vector.
  const Vec3 level = Normalized(ProjectOnPlane(away, Axis::Up));
  return level != Vec3() ? level : victim.GetOwnerRotation() * -Axis::Forward;
}

}  // namespace

// --- Taking a hit in ---

bool PlayerServer::IsAllowHitAttack(const AttackServer& attack) const {
  return attack.attackParam.ownerObjectId != GetObjectId();
}

void PlayerServer::OnAttackedHit(const AttackServer& volume, std::span<const Ref<Collider>> colliders) {
  // A copy, because the hit spot, power and position set below belong to this victim alone and
  // must not change the volume's own parameters.
  AttackParam attack = volume.attackParam;
  Ref<Collider> struck;
  if (attack.hitSpot != HitSpot::DoNotCheck) {
    struck = JudgeHitSpot(attack, colliders);
    attack.hitDirection = JudgeDirection(attack, *this);
  }
  // Without a judged spot the first collider stands in, and without colliders the aim position
  // does.
  if (!struck && !colliders.empty()) struck = colliders.front();
  attack.SetHitPosition(struck ? struck->ClosestPoint(attack.CurrentPosition()) : GetAimTargetPosition());
  ApplyAttacked(attack);
}

// Returns the collider that was struck and writes the spot into the attack. With null the attack
// keeps the spot that it came with.
Ref<Collider> PlayerServer::JudgeHitSpot(AttackParam& attack, std::span<const Ref<Collider>> colliders) const {
  const Ref<Collider> head = FindNamed(colliders, "Head");
  if (!head) {
    const Ref<Collider> leg = FindNamed(colliders, "Leg");
    if (leg) attack.hitSpot = HitSpot::LegStrike;
    return leg;
  }
  // A wide shot touches the body too. Then its middle line decides.
  const bool isAimed = attack.to != attack.from && head->Raycast({attack.from, attack.Direction()}, Physics::Unlimited);
  // A head touched alone counts as it is. Touched along with other colliders, it counts only if
  // the attack's line runs through it, and an attack without length has no such line.
  if (colliders.size() > 1 && !isAimed) return nullptr;
  attack.hitSpot = HitSpot::Headshot;
  if (const Ref<PlayerServer> attacker = battleServer->GetPlayer(attack.ownerObjectId)) {
    // A rate of 0.2 makes the power 1.2 times as large, before guards and buffs are reckoned in
    // LoseLife.
    attack.power *= 1 + AbilityRate(*attacker, GangAbilityType::HeadShotBonus);
  }
  return head;
}

// Hits are only queued here, and ResolveHits works through them later. A working barrier takes
// them instead, falls included. Otherwise a player's own attacks and hits on a knocked-out player
// are turned away, unless they are marked Suicide.
void PlayerServer::ApplyAttacked(const AttackParam& attack) {
  if (barrier && statusEffects.HasBarrier()) return barrier->ApplyAttacked(attack);
  if (attack.Has(AttackAttr::Suicide) || (!IsKnockOut() && attack.ownerObjectId != GetObjectId())) {
    attackParamBuffer.Add(attack);
  }
}

void PlayerServer::OnChangedFlying(bool isFlying, bool wasFlying) {
  if (isFlying || !wasFlying) return;
  // Measured from the ground last stood on: from 12 down to 2 is a fall of 10, while landing
  // higher up gives a negative height.
  const float height = motion.lastStandingGroundPosition.y - GetOwnerPosition().y;
  // The rate is a share of the maximum life, and the effect is subtracted from it, not multiplied:
  // 0.3 less 0.1 takes 200 of 1000 as power.
  const float rate =
      BattleParams().player.fallDamage.Evaluate(height) - statusEffects.Strongest(Game::Skill::Id::DecreaseFallDamage);
  if (rate <= 0) return;
  AttackParam fall{.ownerObjectId = GetObjectId(),
                   .senderObjectId = GetObjectId(),
                   .power = rate * float(status.maxHp.Value()),
                   .hitSpot = HitSpot::DoNotCheck};
  // Suicide lets the player's own attack through ApplyAttacked, and makes OnDamage leave the
  // attacker empty, so that nobody is credited with the damage.
  fall.Add(AttackAttr::Suicide, AttackAttr::FallDamage, AttackAttr::PenetrateButNotDraw);
  ApplyAttacked(fall);
}

// --- Resolving it ---

void PlayerServer::ResolveHits() {
  battleServer->ResolveHits(GetObjectId(), attackParamBuffer, [this](AttackParam& attack) { OnDamage(attack); });
}

void PlayerServer::OnDamage(AttackParam& attack) {
  attack.effectType = DamageEffectType::Default;
  onDamage(*this, attack);
  // Asked anew for each hit, since an earlier one from the same buffer may have knocked the player
  // out. The onDamage event above has fired even for a hit that ends here.
  if (!battle->rule->CanPlayerControl() || IsInvincible() || IsKnockOut()) return;

  // Hit refers to the attack itself, so what one step writes into it, such as finalPower or the
  // reaction, is seen by the steps after it and by causeOfDying.
  Hit hit{attack, attack.Has(AttackAttr::Suicide) ? nullptr : battleServer->GetPlayer(attack.ownerObjectId)};
  OnDamageFromEnemy(&attack);
  if (hit.attacker) hit.attacker->OnAttackHit(attack, *this);
  hit.cardsApply = hit.attacker && hit.attacker->IsAbleToApplyCardEffect(attack);
  hit.stuns = Battle::Riders::Infect(attack, *this);
  if (hit.cardsApply) {
    hit.stuns |= Battle::Riders::BeforeDamage(attack, *hit.attacker, *this);
    // Must be known before LoseLife and LoseGold, as both weaken the victim's resistance by it.
    hit.ignoreGuardRate = Battle::Riders::IgnoreGuardRate(attack, *hit.attacker);
  }

  LoseLife(hit);
  if (hit.cardsApply) {
    // Read after LoseLife, so these are the points left once this hit has counted.
    const Battle::Riders::Life life{status.hp.Value(), float(status.maxHp.Value())};
    Battle::Riders::AfterDamage(attack, *hit.attacker, life, attackParamBuffer);
  }
  LoseGold(hit);
  status.autoHealStartTime.SetRate(0);
  status.autoGoldDropPowerDecreaseStartTime.SetRate(0);
  // Follows LoseLife, which may turn the reaction into Down and whose remaining life decides
  // whether a hit state is entered.
  React(hit);
  onHurt(battleServer->GetObject<AimTarget>(attack.ownerObjectId), attack.finalPower);

  if (status.hp.Value() <= 0) {
    // Stored before the state changes, because OnDie looks here for the killer. A deadly hit skips
    // the stun.
    causeOfDying = attack;
    SetState(State::Dead);
  } else if (hit.stuns && GetState() != State::Stun) {
    SetState(State::Stun);
  }
}

void PlayerServer::LoseLife(const Hit& hit) {
  AttackParam& attack = hit.attack;
  const ActionSettings::Character& character = CharacterSettings();
  // A guard of 0.4 against an ignore rate of 0.25 leaves 0.3. An ignore rate of 1 or more leaves
  // no guard, but never a negative one.
  const DamageRules::Buffs buffs{
      .attackRate = hit.attacker ? hit.attacker->AttackBonus(attack) : 0,
      .guardRate = statusEffects.DamageGuardRate(GetState() == State::Aim) * std::max(0.0f, 1 - hit.ignoreGuardRate)};
  attack.finalPower = DamageRules::FinalPower(attack, character, buffs);

  const DamageRules::Loss loss =
      DamageRules::LifeLost(attack.finalPower, status.hp.Value(), status.maxHp.Value(), character.damageStopPoint);
  if (loss.isStopped) {
    attack.Add(AttackAttr::DamageStop);
    ++result.shieldBreakCount;
  }
  // Less than one point of life counts as 0, because the clients are sent whole points.
  const float left = status.hp.Value() - float(loss.amount);
  status.hp.SetValue(left < 1 ? 0 : left);
  attack.attackerDoHpDamage = loss.amount;
  if (hit.attacker) {
    // Credits the loss that LifeLost allowed, which need not equal finalPower.
    hit.attacker->result.totalDoDamage += loss.amount;
    if (attack.hitSpot == HitSpot::Headshot) ++hit.attacker->result.headShotCount;
  }

  if (GetState() != State::Dash) return;
  // Adds up finalPower, not the life lost. With a rate of 0.2 and 1000 maximum life, hits of 120
  // and 90 reach 210, and the second knocks the dasher down. Reactions other than Normal and
  // KnockBack add to the sum but stay as they are.
  const int32_t whileDashing = States().dash.accumulatedDamage += attack.finalPower;
  const bool isMild =
      attack.damageReaction == AttackReaction::Normal || attack.damageReaction == AttackReaction::KnockBack;
  if (isMild && float(whileDashing) >= character.dashDownDamageHpRate * float(status.maxHp.Value())) {
    attack.damageReaction = AttackReaction::Down;
  }
}

void PlayerServer::LoseGold(const Hit& hit) {
  const float resistance =
      statusEffects.RobberyResistRate(GetState() == State::Aim) * std::max(0.0f, 1 - hit.ignoreGuardRate);
  const float unresisted = Clamp01(1 - resistance);
  const int32_t gold = status.gold.Value();

  int32_t dropped = 0;
  constexpr float RoundingMargin = 1e-8f;  // so that equal rates add up to the least rate when they should
  // Small hits save up towards a drop. With a least rate of 0.1 and unresisted hits of 0.04, the
  // first two drop nothing; the third reaches 0.12, drops about 12% of the gold and sets the sum
  // back to 0.
  goldDropRatePower += unresisted * (hit.attack.goldDropRate + RoundingMargin);
  if (goldDropRatePower >= BattleParams().teamBattle.damageDropMinRate) {
    dropped = int32_t(float(gold) * Clamp01(std::exchange(goldDropRatePower, 0)));
  }
  if (hit.cardsApply) {
    // The extra share is worked out on what the first drop leaves, and resistance lessens it too.
    dropped += Round(unresisted * float(Battle::Riders::ExtraGoldDrop(hit.attack, *hit.attacker, gold - dropped)));
  }
  DropGoldOnDamage(dropped, hit.attack.Direction());
  if (hit.attacker) hit.attacker->result.enemyDroppedGold += dropped;
}

void PlayerServer::React(const Hit& hit) {
  AttackParam& attack = hit.attack;
  const bool ignoresGuard = hit.cardsApply && hit.attacker->statusEffects.Has(Game::Skill::Id::IgnoreGuardAttack);
  // The guard clears the attack's own fields, so later readers of this hit find no reaction, force
  // or hit stop either. Life and gold are already lost by then.
  if (statusEffects.HasGuardKnockOrDown() && !ignoresGuard) {
    attack.damageReaction = AttackReaction::NoReaction;
    attack.force = {};
    attack.hitStopTime = 0;
    return;
  }

  if (hit.attacker && attack.Has(AttackAttr::PushSkill) && attack.range > 0) {
    // The push fades with distance: at 4 of a range of 10, 0.6 of it remains, and at the edge or
    // beyond nothing. It scales z while that still means forward, so it must precede the rotation
    // below.
    attack.force.z *= 1 - Clamp01(glm::distance(hit.attacker->GetOwnerPosition(), GetOwnerPosition()) / attack.range);
  }
  attack.force = LookRotation(PushDirection(attack, *this)) * attack.force * attack.distanceToDamageRate;
  // Precedes the check for life, so a player that this hit finishes is still pushed, but enters no
  // hit state and no hit stop.
  if (!rigidbody->isKinematic) motion.AddPush(attack.force);
  if (status.hp.Value() <= 0) return;
  if (!EnterHitState(attack.damageReaction) && attack.damageReaction != AttackReaction::NoReaction) {
    SetDamage(attack.Direction());
  }
  if (attack.hitStopTime > 0) actor->SetHitStop(attack.hitStopTime, attack.hitStopSpeed);
}

// OnDamage calls this on the attacker before the victim's loss is known. The drained life is
// therefore a share of the attacker's own maximum, 50 of 1000 at a rate of 0.05, whatever the
// damage.
void PlayerServer::OnAttackHit(const AttackParam& attack, AimTarget& target) {
  if (!attack.IsBlow()) return;
  PlayerShared::OnAttackHit(attack, target);
  if (!attack.Has(AttackAttr::GangSkill) && !attack.Has(AttackAttr::GangAction)) {
    Heal(AbilityRate(*this, GangAbilityType::DrainLife) * float(status.maxHp.Value()));
    status.AddStamina(AbilityRate(*this, GangAbilityType::AttackBonusGA) * float(status.maxStamina.Value()));
  }
  onHitDealt(target);
}

// --- Gold ---

bool PlayerServer::CanGetGold() const {
  if (IsEnemy() && BattleParams().common.enemyGoldPickDistance <= 0) return false;
  return GetState() != State::Dead && GetState() != State::Respawn && GetState() != State::Invisible;
}

// Handles what follows from a pickup and leaves the amount of gold alone. At 0.5 per gold and 2
// per pickup, a piece worth 10 charges 7.
void PlayerServer::OnGetItem(int32_t goldValue) {
  if (goldValue < 1) return;
  const ActionSettings::Character& character = CharacterSettings();
  ChargeGangSkill(character.gangSkillpowerPerGold * float(goldValue) + character.gangSkillpowerPerGoldNum);
  flag.isChangedGold.SetValue(true);
  status.autoGangSkillPowerRepairTime = 0;
}

// Enemies' gold is kept out of the rule's count, though their own results are still updated.
void PlayerServer::OnChangedGold(int32_t gold, int32_t previous) {
  if (gold == previous) return;
  if (!IsEnemy()) battle->rule->OnPlayerGoldChanged(gold - previous);
  if (gold > previous) {
    result.latestGetGoldTime = battle->Time();
  } else {
    result.selfDroppedGold += previous - gold;
  }
  result.maxGetGold = std::max(result.maxGetGold, gold);
}

void PlayerServer::DropGoldOnDamage(int32_t total, const Vec3& direction) {
  const BattleParamSettings::TeamBattle& rules = BattleParams().teamBattle;
  // Rounds up, so 95 gold in pieces of at most 10 makes 10 pieces. If the limit is 8, the pieces
  // become larger instead. The lower bound of 1 prevents a division by zero.
  const int32_t pieces = Ceil(float(total) / float(std::max(1, rules.damageDropMaxPieceValue)));
  DropGold(total, std::min(rules.damageDropMaxPieces, pieces), direction, rules.damageThrow);
}

void PlayerServer::DropGold(int32_t total, int32_t count, const Vec3& direction,
                            const BattleParamSettings::GoldThrow& how) {
  const Vec3 level = ProjectOnPlane(direction, Axis::Up);
  const int32_t keptBack = int32_t(AbilityRate(*this, GangAbilityType::MoneyGuard) * float(total));
  // The direction is reversed, so gold flies back to where the hit came from, or behind the player
  // if the hit was vertical. What is kept back simply stays in status.gold: at a rate of 0.3, 70
  // of 100 are scattered.
  ScatterGold(total - keptBack, count, level == Vec3() ? GetOwnerRotation() * -Axis::Forward : -level, how);
}

void PlayerServer::ScatterGold(int32_t total, int32_t count, const Vec3& direction,
                               const BattleParamSettings::GoldThrow& how) {
  // Callers may ask for more than there is; the cap keeps the gold from falling below 0.
  total = std::min(total, status.gold.Value());
  if (total <= 0) return;
  Random& random = Random::Shared();
  for (const int32_t value :
       DamageRules::SplitGold(total, count, BattleParams().teamBattle.playerGoldRandomWidth, random)) {
    if (value <= 0) continue;
    battleServer->AddItem({.value = value,
                           .placement = {GetOwnerPosition() + Axis::Up, FromEuler({0, random.Range(0.0f, 360.0f), 0})},
                           .jumpVelocity = how.DrawVelocity(YawOf(direction)),
                           .droppedObjectId = GetObjectId()});
  }
  flag.isChangedGold.SetValue(true);
  status.AddGold(-total);
}

// --- Knock-out ---

void PlayerServer::OnDie() {
  const BattleParamSettings::TeamBattle& rules = BattleParams().teamBattle;
  const float rate = Clamp01(IsEnemy() ? rules.enemyGoldDropRate : rules.playerDeathGoldDropRate);
  // Reckoned in double because a float can't hold every whole number above 16,777,216.
  const int32_t dropped = int32_t(double(status.gold.Value()) * rate);
  // Goes past DropGold, so MoneyGuard keeps nothing back on a knock-out.
  ScatterGold(dropped, IsEnemy() ? rules.enemyGoldPieces : rules.playerGoldPieces, Axis::Forward,
              IsEnemy() ? rules.enemyDeathThrow : rules.playerKnockOutThrow);

  const Ref<PlayerServer> killer = causeOfDying ? battleServer->GetPlayer(causeOfDying->ownerObjectId) : nullptr;
  // A fall names the player as its owner, so it counts as nobody's kill.
  if (killer && killer != this) {
    killer->OnKill(*this);
    killer->result.enemyDroppedGold += dropped;
  }
  status.hp.SetValue(0);
  result.deadTime = battle->rule->GameTime();
  // Told last, when gold, kills, life and the time of death are settled and the rule can read
  // them.
  battle->rule->OnPlayerDied(*this);
}

void PlayerServer::OnKill(const PlayerServer& victim) {
  const BattleParamSettings::TeamBattle& rules = BattleParams().teamBattle;
  ++(victim.IsEnemy() ? result.eliteKillNum : result.killNum);
  // Enemies have their kills counted but gain no experience or skill power from them.
  if (IsEnemy()) return;
  AddExp(victim.IsEnemy() ? rules.expForEnemy * victim.expRate : rules.expForPlayer);
  ChargeGangSkill(float(victim.IsEnemy() ? rules.skillPowerForEnemy : rules.skillPowerForPlayer));
  // Comes on top of the charge above, as a share of the full gauge: 0.1 of 200 adds 20.
  if (!victim.IsEnemy()) ChargeGangSkill(AbilityRate(*this, GangAbilityType::KillBonusGS) * status.gangSkillPowerMax);
}

}  // namespace Qel
