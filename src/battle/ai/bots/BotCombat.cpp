// How a bot fights.

#include "battle/ai/Draws.h"
#include "battle/ai/bots/PlayerIntelligenceBotControlPlayer.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/player/states/PlayerState.h"
#include "battle/session/StateBattle.h"
#include "battle/status/Card.h"
#include "battle/weapons/Weapon.h"
#include "core/helpers/Vectors.h"

namespace Qel {

namespace {

using Bot = PlayerIntelligenceBotControlPlayer;

constexpr float CloseQuarters = 9;  // skills, and gang actions that name no range, are used within this distance

}  // namespace

// The cross product with the up axis drops the height: (0, 3, 5) gives (1, 0, 0). The result is
// level even if the two fighters stand at different heights.
Vec3 Bot::Sideways(const Vec3& direction) { return Normalized(glm::cross(Axis::Up, direction)); }

// --- Being hit ---

void Bot::OnDamage(Ref<AimTarget> attacker) {
  // Noted before the filters, so a hit by something that is no opponent counts too.
  lastAttackedLocalTime = localTimer;
  if (!player.IsBot() || !targets.IsOpponent(attacker)) return;
  // Asked before AddToTargetList, which could change the answer.
  const bool isNew = targets.IsNewEnemy(attacker);
  targets.AddToTargetList(attacker);
  // Further hits neither restart the reaction nor replace the attacker it is turning to; the new
  // one is only put on the list.
  if (state == State::Attacked) return;

  // The chance stands last, so it is drawn only when everything else allows a reaction.
  const bool isSurprised = isNew && !player.IsEnemy() && !IsInBattle() && state != State::Retreat &&
                           localTimer >= nextReactionAt && Draws::Chance(botData.attackedReactionRate);
  isSurprised ? SetAttackedState(attacker) : ReactTo(attacker);
}

void Bot::SetAttackedState(Ref<AimTarget> attacker) {
  lastAttacker = attacker;
  // The cooldown counts from the start of the reaction, not from its end.
  nextReactionAt = localTimer + botData.attackedReactionCooltime;
  Enter(State::Attacked, botData.attackedReactionTime);
}

// Turns to the attacker until the timer runs out, then chooses one answer, in this order: retreat,
// evade, fight, move on.
void Bot::UpdateAttackedState() {
  // Checked in every frame, since the attacker may stop being an opponent during the turn, and the
  // lines below dereference it.
  if (!targets.IsOpponent(lastAttacker)) return SetIdleState();
  RotateToPosition(lastAttacker->GetOwnerPosition());
  if (randomActionTimer > 0) return;

  if (!targets.Target() || Draws::Chance(botData.changeTargetRate)) targets.SetTarget(lastAttacker);
  // Both must fail. An attacker too far to chase but within the sight angle can still be fought.
  const bool isOutOfReach =
      !targets.IsTargetInChaseRange(*lastAttacker) && !player.IsTargetInsight(*lastAttacker, botData.sightAngle);
  if (WantsToRetreat() || isOutOfReach) {
    SetRetreatState();
  } else if (Draws::Chance(botData.avoidRate)) {
    SetAttackEvadeState(*lastAttacker);
  } else {
    MayFight() ? SetBattleState() : SelectMoveState();
  }
}

bool Bot::WantsToRetreat() const {
  // The chance is drawn only below the HP limit. With a limit of 0.3, a bot at 0.5 doesn't draw at
  // all.
  return player.GetOwnerHPRate() < botData.retreatHpRate && Draws::Chance(botData.retreatRate);
}

void Bot::ReactTo(Ref<AimTarget> attacker) {
  const Ref<PlayerServer> present = targets.Target().As<PlayerServer>();
  // A dying target is replaced at once, without a chance or a cooldown. Having no target skips
  // both as well, in the next test.
  if (present && present->GetState() == PlayerStateId::Dying) targets.SetTarget(attacker);
  if (!targets.Target() || (localTimer >= nextTargetChangeAt && Draws::Chance(botData.changeTargetRate))) {
    targets.SetTarget(attacker);
    nextTargetChangeAt = localTimer + botData.changeTargetCooltime;
  }
  // These states run to their own end. The change of target above still applies to them.
  if (state == State::Retreat || state == State::AttackEvade || state == State::GangAction) return;

  if (localTimer >= nextRetreatAt && WantsToRetreat()) {
    SetRetreatState();
  } else if (localTimer >= nextEvasionAt && Draws::Chance(botData.avoidRate)) {
    // A bot that is already in battle can still break off to retreat or evade, but if neither is
    // drawn it carries on as it was.
    SetAttackEvadeState(*attacker);
  } else if (!IsInBattle()) {
    MayFight() ? SetBattleState() : SelectMoveState();
  }
}

void Bot::SetAttackEvadeState(const AimTarget& attacker) {
  Enter(State::AttackEvade, Draws::Between(botData.randomAvoidTimeMin, botData.randomAvoidTimeMax));
  nextEvasionAt = localTimer + botData.avoidSlideCooltime;
  constexpr float StepRoom = 2.5f;
  attackedDirection = Sideways(attacker.GetOwnerPosition() - Position()) * Draws::Sign();
  // The side is random, but if it lacks 2.5 metres of room the bot takes the opposite one.
  if (!IsWayFree(attackedDirection, StepRoom)) attackedDirection = -attackedDirection;
  // Enemies always evade on foot.
  isDodgeEvade = !player.IsEnemy() && Draws::Chance(botData.avoidSlideRate);
}

void Bot::UpdateAttackEvadeState() {
  if (randomActionTimer < 0) return SetIdleState();
  if (!isDodgeEvade) {
    HoldAim(IsTargetAttackable() ? Trigger::Pulled : Trigger::Released);
    // The weapon is raised only from a stand, so the stick waits for it.
    return player.GetState() == PlayerStateId::Aim ? Walk(attackedDirection) : Stand();
  }
  // Dodge is requested in each frame until the player's state shows that it has begun. Then the
  // remaining press time is cleared, so that it doesn't set off another.
  if (player.GetState() == PlayerStateId::Dodge) {
    Key().dodgeTimeCount = 0;
    return SetIdleState();
  }
  Dodge(attackedDirection);
}

void Bot::SetRetreatState() {
  nextRetreatAt = localTimer + botData.retreatCooltime;
  // The goal is worked out once, on entry, so a mate who walks on is not followed.
  SetNavigationState(State::Retreat, {.goal = GetSafePosition(), .ignoreEnemy = true},
                     Draws::Between(botData.retreatTimeMin, botData.retreatTimeMax));
  UseCard();
}

// Behind a team mate, or else the best cover around.
Vec3 Bot::GetSafePosition() const {
  constexpr float BehindMate = 1.5f;
  for (const Ref<PlayerServer>& mate : teammates) {
    // The first valid mate in the list is taken, not the nearest.
    if (!mate->IsValidAimTarget()) continue;
    return mate->GetOwnerPosition() - mate->GetOwnerRotation() * Axis::Forward * BehindMate;
  }
  const auto cover = FindCover();
  // Without any cover the goal is the bot's own position.
  return cover ? cover->position : Position();
}

std::optional<StageSettings::TacticalPosition> Bot::FindCover() const {
  const StageSettings* stage = player.battle->stageSettings.Get();
  if (!stage) return std::nullopt;
  const StageSettings::TacticalPosition best = stage->GetBestTacticalPosition(Position(), botData.retreatRadius);
  // Turns the stage's special value for "no position" into an empty optional, so that callers
  // needn't know it.
  return best == StageSettings::invalidPosition ? std::nullopt : std::optional(best);
}

// --- Attacking ---

bool Bot::MayFight() const {
  // Invalid puts no limit on fighting. Any other progress must have reached the robbery phase,
  // which relies on the order of the enum.
  const TeamSurvivalProgress progress = player.battle->rule->TeamProgress();
  return player.CanAttack() && player.status.CurrentWeapon() &&
         (progress == TeamSurvivalProgress::Invalid || progress >= TeamSurvivalProgress::PlayingRobberyPhase);
}

float Bot::GetWeaponRange() const {
  constexpr float Margin = 1;
  constexpr float Shortest = 2;
  const Ref<Weapon> weapon = player.status.CurrentWeapon();
  // A range of 20 gives 19, so the bot fires from a little inside it. A range of 2.5 would give
  // 1.5 and is raised to 2, which is also the answer without a weapon.
  return std::max(Shortest, weapon ? weapon->Range() - Margin : 0);
}

bool Bot::IsTargetInSight() const {
  constexpr float AllAround = 360;
  return targets.Target() && player.IsTargetInsight(*targets.Target(), AllAround);
}

bool Bot::IsTargetAttackable() const {
  // The target is tested first because the distance dereferences it. A true result also implies a
  // current weapon, on which SetAttackState relies.
  return targets.Target() && MayFight() && DistanceTo(targets.Target()->GetOwnerPosition()) < GetWeaponRange() &&
         IsTargetInSight();
}

void Bot::SetBattleState() { Enter(State::Battle, botData.attackTimeSpan); }

void Bot::UpdateBattle() {
  if (!targets.IsProperTarget(targets.Target())) UpdateTarget();
  // Both states below dereference the target, so the bot must leave here without one.
  if (!targets.Target()) return SetIdleState();
  IsTargetAttackable() ? SetAttackState() : SetChaseState();
}

void Bot::SetChaseState() {
  constexpr float ShortestChase = 1;
  constexpr float FarthestEnd = 5;
  SetNavigationState(
      State::Chase,
      {.goal = targets.Target()->GetOwnerPosition(), .endDistance = std::min(FarthestEnd, GetWeaponRange() / 2)},
      std::max(ShortestChase, Draws::Between(botData.chaseTimeMin, botData.chaseTimeMax)));
}

void Bot::SetAttackState() {
  constexpr float LongestMissing = 10;
  if (localTimer - lastHitTime > LongestMissing) {
    // Starts the ten seconds again, or the bot would move off each time it came back here.
    lastHitTime = localTimer;
    return SetRandomMoveState(1);  // something stops its shots, such as the edge of the deck that it stands on
  }
  if (localTimer < nextBurstAt || player.status.CurrentWeapon()->isOverheat)
    return Enter(State::AttackDelay, nextBurstAt - localTimer);

  // A card and the skill only press keys, so a burst can still follow in the same frame. A gang
  // action takes the place of the burst.
  if (Draws::Chance(botData.cardRate)) UseCard();
  if (Draws::Chance(botData.gangSkillRate)) UseGangSkill();
  if (Draws::Chance(botData.gangActionRate) && TryGangAction()) return;
  BeginBurst();
}

void Bot::BeginBurst() {
  const Weapon& weapon = *player.status.CurrentWeapon();
  Enter(State::Attack, botData.attackTimeSpan);
  lastSuccessfulAttackTime = localTimer;
  // The burst ends at an ammo count, not after a count of shots: with 10 rounds and a draw of 3 it
  // stops at 7, and with 2 rounds at 0. The 1 is added so that the largest count can be drawn too.
  burstEndAmmo =
      std::max(0, weapon.ammo - Random::Shared().Range(botData.randomAttackCountMin, botData.randomAttackCountMax + 1));
  isUpdateTargetPosition = true;
}

void Bot::UpdateAttackState() {
  const Weapon& weapon = *player.status.CurrentWeapon();
  // An AmmoMax of 0 means that ammo sets no limit; only time, heat or the loss of the target then
  // ends the burst.
  const bool hasShotsLeft = !weapon.isOverheat && (weapon.AmmoMax() == 0 || weapon.ammo > burstEndAmmo);
  if (randomActionTimer > 0 && hasShotsLeft) {
    if (IsTargetAttackable()) {
      Stand();
      HoldAim(Trigger::Pulled);
      return MoveToRescue();
    }
    // A chase skips the attack delay, so nextBurstAt stays as it was and the bot may fire as soon
    // as it has caught up.
    if (botData.chaseTimeMin > 0 && targets.Target()) return SetChaseState();
  }
  SetAttackDelayState();
}

void Bot::SetAttackDelayState() {
  // Kept as a time besides the state's timer, so a bot that leaves the delay early still can't
  // begin a burst before it.
  nextBurstAt = localTimer + botData.attackDelayTime;
  Enter(State::AttackDelay, botData.attackDelayTime);
}

void Bot::UpdateAttackDelayState() {
  constexpr float LongestMissing = 3;
  HoldAim(Trigger::Released);
  Stand();
  if (randomActionTimer > 0 && targets.Target()) return;
  UpdateTarget();
  if (IsFarFromLeader(formationOffset)) {
    SetFollowState();
  } else if (targets.Target() && localTimer - lastSuccessfulAttackTime > LongestMissing) {
    // Reset so that the sidestep comes at most once in three seconds. Without a burst in that
    // time, the bot tries another place.
    lastSuccessfulAttackTime = localTimer;
    SetRandomMoveState(1);
  } else if (!targets.Target() || !player.status.CurrentWeapon()->isOverheat) {
    // With a target and a hot weapon neither branch is taken, and the bot stays in this state
    // until the weapon has cooled.
    SetIdleState();
  }
}

Vec3 Bot::GetAttackRandomOffset(const Ref<AimTarget>& target) const {
  const Ref<PlayerServer> other = target.As<PlayerServer>();
  // Whatever isn't a player, such as a chest, counts as an object.
  const Vec3& spread = !other           ? botData.targetPositionRandomOffset_Object
                       : other->IsBot() ? botData.targetPositionRandomOffset_Bot
                                        : botData.targetPositionRandomOffset_Player;
  return botData.DrawAimOffset(spread, DistanceTo(target->GetOwnerPosition())) * player.Balance().attackOffset;
}

// The aim is off by an error that changes a few times a second. A burst keeps its first aim, unless the bot's record
// lets it follow the target.
void Bot::UpdateAim() {
  constexpr float AimOffsetSeconds = 0.3f;
  const bool isAtChest = state == State::TreasureRotate || state == State::TreasureUnlock;
  const Ref<AimTarget> target = isAtChest ? Ref<AimTarget>(targetTreasure) : targets.Target();
  player.attackTarget = target;
  if (!target) return;

  // The exchange stores the new target and returns the old one. A change forces a fresh aim and
  // restarts the clock of missed shots, so the new target isn't blamed for the old one's.
  if (std::exchange(aimedTarget, target) != target) {
    isUpdateTargetPosition = true;
    lastHitTime = localTimer;
  }
  // False only during a burst whose record doesn't let the aim follow.
  const bool follows = state != State::Attack || botData.autoUpdateTargetPosition;
  if (isUpdateTargetPosition || (follows && localTimer >= nextAimOffsetAt)) {
    nextAimOffsetAt = localTimer + AimOffsetSeconds;
    aimOffset = GetAttackRandomOffset(target);
  }
  // The exchange has to stand first: behind `follows` it would often be skipped, and the flag
  // would stay set into the next burst or frame.
  if (std::exchange(isUpdateTargetPosition, false) || follows) targetPosition = target->GetAimTargetPosition();
  AimAt(targetPosition + aimOffset);
}

// --- Cards, the special skill and the gang action ---

void Bot::UseCard() {
  constexpr float PressSeconds = 0.2f;
  const int slot = Random::Shared().Range(0, Battle::Card::SlotCount);
  const Battle::Card* card = player.GetCard(slot);
  // One slot is drawn, and if it has no usable card the bot plays none this time.
  if (!card || !card->IsAvailable()) return;
  Key().useCardTimeCounts[slot] = PressSeconds;
  // One bit for each slot: slot 2 sets the value 4.
  Key().trgUseCardBitField |= 1 << slot;
}

void Bot::UseGangSkill() {
  if (targets.Target().As<TreasureChestServer>() || !player.CanUseGangSkill() || Key().reserveGangSkill) return;
  if (DistanceTo(targets.Target()->GetOwnerPosition()) < CloseQuarters) Key().GangSkill(player);
}

bool Bot::TryGangAction() {
  if (!player.CanUseGangAction() || !player.CanSpendGangActionCost() || Key().reserveGangSkill) return false;
  const float range = player.status.gangAction->Range();
  // Close quarters is the least distance allowed: an action with a range of 5 is used within 9,
  // one with 15 within 15.
  if (DistanceTo(targets.Target()->GetOwnerPosition()) > std::max(range, CloseQuarters)) return false;
  Enter(State::GangAction, Draws::Between(0.6f, 1.1f));
  return true;
}

// It holds the button for the state's time, and on until the action has its first charge.
void Bot::UpdateGangActionState() {
  constexpr float LongestWait = 2;
  // The button is let go first and pressed again only on the last line, so each way out of the
  // state leaves it released.
  ReleaseKeys();
  const bool isCharged =
      player.GetState() == PlayerStateId::GangActionCharging && player.status.gangAction->chargeLevel.value > 0;
  if (randomActionTimer < 0 && isCharged) {
    Key().GangAction(player);
    return SetIdleState();
  }
  // The timer runs on below zero. With a hold of 0.8 seconds, the bot gives up after about 2.8 if
  // no charge has come.
  if (!targets.Target() || randomActionTimer < -LongestWait) return SetIdleState();
  Key().isInputGangAction = true;
}

// Each press of the button adds a blow to a chain. The bot presses it in every frame at the start, which is enough.
void Bot::ContinueChain() {
  constexpr float PressSeconds = 0.4f;
  // That state sets the same button itself, and the assignment below would overwrite it.
  if (state == State::GangAction) return;
  Key().isInputGangAction = player.GetState() == PlayerStateId::GangAction && player.status.gangAction->IsChain() &&
                            player.CurrentState()->actionTimer < PressSeconds && targets.Target();
  if (Key().isInputGangAction) Key().GangActionInput();
}

}  // namespace Qel
