// How a bot fights.

#include "battle/ai/Draws.h"
#include "battle/ai/bots/PlayerIntelligenceBotControlPlayer.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/session/StateBattle.h"
#include "battle/stage/StageSettings.h"
#include "battle/status/Card.h"
#include "battle/weapons/Weapon.h"
#include "core/helpers/Vectors.h"

namespace Qel {

namespace {

using Bot = PlayerIntelligenceBotControlPlayer;

constexpr float StrafeRoom = 2.5f;
constexpr float CloseQuarters = 9;  // skills, and gang actions that name no range, are used within this distance

Vec3 Sideways(const Vec3& direction) { return Normalized(glm::cross(Axis::Up, direction)); }

}  // namespace

// --- Being hit ---

void Bot::OnDamage(Ref<AimTarget> attacker) {
  lastAttackedAt = localTimer;
  if (!player.IsBot() || !targets.IsOpponent(attacker)) return;
  targets.NoteAttacker(attacker);
  const bool isNew = targets.Add(attacker);
  if (state == State::Attacked) return;

  const bool isSurprised = isNew && !player.IsEnemy() && !IsInBattle() && state != State::Retreat &&
                           localTimer >= nextReactionAt && Draws::Chance(botData.attackedReactionRate);
  if (!isSurprised) return ReactTo(attacker);
  lastAttacker = attacker;
  nextReactionAt = localTimer + botData.attackedReactionCooltime;
  Enter(State::Attacked, botData.attackedReactionTime);
}

void Bot::ReactTo(Ref<AimTarget> attacker) {
  if (!targets.Target() || (localTimer >= nextTargetChangeAt && Draws::Chance(botData.changeTargetRate))) {
    targets.SetTarget(attacker);
    nextTargetChangeAt = localTimer + botData.changeTargetCooltime;
  }
  if (state == State::Retreat || state == State::AttackEvade || state == State::GangAction) return;

  if (localTimer >= nextRetreatAt && player.GetOwnerHPRate() < botData.retreatHpRate &&
      Draws::Chance(botData.retreatRate)) {
    SetRetreatState();
  } else if (localTimer >= nextEvasionAt && Draws::Chance(botData.avoidRate)) {
    SetAttackEvadeState(*attacker);
  } else if (!IsInBattle()) {
    MayFight() ? SetBattleState() : SelectMoveState();
  }
}

void Bot::SetAttackEvadeState(const AimTarget& attacker) {
  Enter(State::AttackEvade, Draws::Between(botData.randomAvoidTimeMin, botData.randomAvoidTimeMax));
  nextEvasionAt = localTimer + botData.avoidSlideCooltime;
  moveDirection = Sideways(attacker.GetOwnerPosition() - Position()) * Draws::Sign();
  if (!IsWayFree(moveDirection, StrafeRoom)) moveDirection = -moveDirection;
  isDodgeEvade = !player.IsEnemy() && Draws::Chance(botData.avoidSlideRate);
}

void Bot::UpdateAttackEvadeState() {
  if (stateTimer < 0) return SetIdleState();
  if (!isDodgeEvade) {
    HoldAim(IsTargetAttackable() && IsReadyToFire());
    return Strafe();
  }
  if (player.GetState() == PlayerStateId::Dodge) {
    Key().dodgeTimeCount = 0;
    return SetIdleState();
  }
  Dodge(moveDirection);
}

// It runs from its attacker: behind a team mate who stands farther off, or else to cover.
void Bot::SetRetreatState() {
  constexpr float BehindMate = 1.5f;
  nextRetreatAt = localTimer + botData.retreatCooltime;
  const Vec3 threat = targets.Target() ? targets.Target()->GetOwnerPosition() : Position();
  Vec3 goal = Position() + Normalized(ProjectOnPlane(Position() - threat, Axis::Up)) * botData.retreatRadius;
  if (const StageSettings* stage = player.battle->stageSettings.Get()) {
    const StageSettings::TacticalPosition cover = stage->GetBestTacticalPosition(goal, botData.retreatRadius / 2);
    if (cover != StageSettings::invalidPosition) goal = cover.position;
  }
  for (const Ref<PlayerServer>& mate : teammates) {
    if (!mate || mate->IsKnockOut()) continue;
    if (!IsDistanceGreater(mate->GetOwnerPosition(), threat, DistanceTo(threat) + botData.retreatRadius / 2)) continue;
    goal = mate->GetOwnerPosition() - mate->GetOwnerRotation() * Axis::Forward * BehindMate;
    break;
  }
  SetNavigationState(State::Retreat, {.goal = goal, .endDistance = 2, .ignoreEnemy = true},
                     Draws::Between(botData.retreatTimeMin, botData.retreatTimeMax));
  UseCard();
}

// --- Attacking ---

bool Bot::MayFight() const {
  const TeamSurvivalProgress progress = player.battle->rule->TeamProgress();
  return player.CanAttack() && player.status.CurrentWeapon() &&
         (progress == TeamSurvivalProgress::Invalid || progress >= TeamSurvivalProgress::PlayingRobberyPhase);
}

float Bot::GetWeaponRange() const {
  constexpr float Margin = 1;
  constexpr float Shortest = 2;
  const Weapon* weapon = player.status.CurrentWeapon();
  return std::max(Shortest, weapon ? weapon->Range() - Margin : 0);
}

bool Bot::IsTargetAttackable() const {
  const Ref<AimTarget> target = targets.Target();
  return target && targets.IsTargetInSight() && MayFight() && DistanceTo(target->GetOwnerPosition()) < GetWeaponRange();
}

bool Bot::IsReadyToFire() const {
  return targets.SecondsOnTarget() >= botData.reactionTime && !targets.IsTeammateInLineOfFire();
}

void Bot::SetBattleState() {
  if (!targets.Target()) return SetIdleState();
  IsTargetAttackable() ? SetAttackState() : SetChaseState();
}

void Bot::SetChaseState() {
  constexpr float ShortestChase = 1;
  SetNavigationState(State::Chase, {.goal = targets.Target()->GetOwnerPosition(), .endDistance = 1},
                     std::max(ShortestChase, Draws::Between(botData.chaseTimeMin, botData.chaseTimeMax)));
}

void Bot::SetAttackState() {
  const Weapon& weapon = *player.status.CurrentWeapon();
  const Vec3 way = targets.Target()->GetOwnerPosition() - Position();
  moveDirection = {};
  if (Draws::Chance(botData.strafeRate) || targets.IsTeammateInLineOfFire()) {
    // It also closes in on a target that is about to leave its range.
    const bool isFar = glm::length(way) > GetWeaponRange() * 0.6f;
    const Vec3 advance = Normalized(ProjectOnPlane(way, Axis::Up)) * (isFar ? 1.0f : 0.0f);
    const Vec3 side = Sideways(way) * Draws::Sign();
    if (IsWayFree(advance + side, StrafeRoom)) {
      moveDirection = advance + side;
    } else if (IsWayFree(advance - side, StrafeRoom)) {
      moveDirection = advance - side;
    }
  }
  if (localTimer < nextBurstAt || weapon.isOverheat) return Enter(State::AttackDelay, nextBurstAt - localTimer);

  if (IsReadyToFire()) {
    if (Draws::Chance(botData.cardRate)) UseCard();
    if (Draws::Chance(botData.gangSkillRate)) UseGangSkill();
    if (Draws::Chance(botData.gangActionRate) && TryGangAction()) return;
  }
  Enter(State::Attack, botData.attackTimeSpan);
  burstEndAmmo =
      std::max(0, weapon.ammo - Random::Shared().Range(botData.randomAttackCountMin, botData.randomAttackCountMax + 1));
  aimedTarget = botData.autoUpdateTargetPosition ? aimedTarget : nullptr;
}

void Bot::UpdateAttackState() {
  const Weapon& weapon = *player.status.CurrentWeapon();
  const bool hasShotsLeft = !weapon.isOverheat && (weapon.AmmoMax() == 0 || weapon.ammo > burstEndAmmo);
  if (stateTimer > 0 && hasShotsLeft) {
    if (IsTargetAttackable()) {
      HoldAim(IsReadyToFire());
      return Strafe();
    }
    if (botData.chaseTimeMin > 0 && targets.Target()) return SetChaseState();
  }
  nextBurstAt = localTimer + botData.attackDelayTime;
  Enter(State::AttackDelay, botData.attackDelayTime);
}

void Bot::UpdateAttackDelayState() {
  HoldAim(false);
  Strafe();
  if (!targets.Target() || (stateTimer < 0 && !player.status.CurrentWeapon()->isOverheat)) SetIdleState();
}

// The weapon is raised only from a stand, so the stick waits for it.
void Bot::Strafe() { player.GetState() == PlayerStateId::Aim ? Walk(moveDirection) : Stand(); }

// The aim trails a moving target, and is off by an error that changes a few times a second.
void Bot::UpdateAim(float deltaTime) {
  constexpr float AimOffsetSeconds = 0.3f;
  const Ref<AimTarget> target = state == State::TreasureUnlock ? Ref<AimTarget>(targetTreasure) : targets.Target();
  player.attackTarget = target;
  if (!target) return;

  const Vec3 position = target->GetAimTargetPosition();
  const bool isNew = std::exchange(aimedTarget, target) != target;
  const float speed = botData.targetPositionAdjustSpeed;
  if (isNew || state != State::Attack || botData.autoUpdateTargetPosition) {
    trackedPosition = isNew || speed <= 0 ? position : Lerp(position, trackedPosition, std::exp(-speed * deltaTime));
  }
  if (isNew || localTimer >= nextAimOffsetAt) {
    nextAimOffsetAt = localTimer + AimOffsetSeconds;
    const Ref<PlayerServer> other = target.As<PlayerServer>();
    const Vec3& spread = !other           ? botData.targetPositionRandomOffset_Object
                         : other->IsBot() ? botData.targetPositionRandomOffset_Bot
                                          : botData.targetPositionRandomOffset_Player;
    aimOffset = botData.DrawAimOffset(spread, DistanceTo(position)) * Balance().attackOffset;
  }
  AimAt(trackedPosition + aimOffset);
}

// --- Cards, the special skill and the gang action ---

void Bot::UseCard() {
  constexpr float PressSeconds = 0.2f;
  const int slot = Random::Shared().Range(0, Battle::Card::SlotCount);
  const Battle::Card* card = player.GetCard(slot);
  if (!card || !card->IsAvailable()) return;
  Key().useCardTimeCounts[slot] = PressSeconds;
  Key().trgUseCardBitField |= 1 << slot;
}

void Bot::UseGangSkill() {
  if (!player.CanUseGangSkill() || Key().reserveGangSkill) return;
  if (DistanceTo(targets.Target()->GetOwnerPosition()) < CloseQuarters) Key().GangSkill(player);
}

bool Bot::TryGangAction() {
  if (!player.CanUseGangAction() || !player.CanSpendGangActionCost() || Key().reserveGangSkill) return false;
  const float range = player.status.gangAction->Range();
  if (DistanceTo(targets.Target()->GetOwnerPosition()) > std::max(range, CloseQuarters)) return false;
  Enter(State::GangAction, Draws::Between(0.6f, 1.1f));
  return true;
}

// It holds the button for the state's time, and on until the action has its first charge.
void Bot::UpdateGangActionState() {
  constexpr float LongestWait = 2;
  ReleaseKeys();
  const bool isCharged =
      player.GetState() == PlayerStateId::GangActionCharging && player.status.gangAction->chargeLevel.value > 0;
  if (stateTimer < 0 && isCharged) {
    Key().GangAction(player);
    return SetIdleState();
  }
  if (!targets.Target() || stateTimer < -LongestWait) return SetIdleState();
  Key().isInputGangAction = true;
}

}  // namespace Qel
