// How a bot gathers gold and breaks chests.

#include "battle/ai/Draws.h"
#include "battle/ai/bots/PlayerIntelligenceBotControlPlayer.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "core/helpers/Vectors.h"

namespace Qel {

namespace {

using Bot = PlayerIntelligenceBotControlPlayer;

constexpr int MaxTreasureFailures = 4;

}  // namespace

// A follower takes only what it reaches from a place near its leader.
template <class Loot, class Test>
Ref<Loot> Bot::FindNearestLoot(const std::vector<Ref<Loot>>& candidates, const Vec3& centre, float maxDistance,
                               float reach, Test isWanted) const {
  constexpr Vec3 Effort{1, 4, 1};  // the way up to a roof is long
  constexpr float LeashShare = 0.7f;
  const Ref<PlayerServer> followed = Leader();
  const float leash = LeashShare * botData.followDistance + reach;
  Ref<Loot> nearest;
  float nearestSqrDistance = maxDistance * maxDistance;
  for (const Ref<Loot>& loot : candidates) {
    if (!isWanted(*loot)) continue;
    const Vec3 place = loot->object->Position();
    const float sqrDistance = SquaredLength((place - centre) * Effort);
    if (sqrDistance >= nearestSqrDistance || std::ranges::count(givenUpIds, loot->GetObjectId()) > 0) continue;
    if (followed && IsDistanceGreater(place, followed->GetOwnerPosition(), leash)) continue;
    nearest = loot;
    nearestSqrDistance = sqrDistance;
  }
  return nearest;
}

void Bot::GiveUp(const NetworkShared& loot) {
  std::shift_right(givenUpIds.begin(), givenUpIds.end(), 1);
  givenUpIds.front() = loot.GetObjectId();
}

bool Bot::TryGatherMoney(float maxDistance) {
  targetMoney = FindNearestLoot(player.battleServer->items, Position(), maxDistance, 0, [this](const ItemServer& item) {
    return item.GetState() == ItemState::CanGet && item.goldValue >= botData.gatherMoneyMinValue &&
           item.CanPickUp(player);
  });
  if (!targetMoney) return false;
  SetNavigationState(State::GatherMoney,
                     {.goal = targetMoney->object->Position(), .endDistance = 0, .ignoreEnemy = true});
  return true;
}

// The teams of a small match land far from each other. Whoever has nobody around takes the chests on the way to the
// nearest opponent, so that they soon meet.
Vec3 Bot::TreasureSearchCentre() const {
  constexpr float Around = 25, ShareOfTheWay = 0.8f;
  const Ref<PlayerServer> rival = Leader() ? nullptr : targets.GetNearestEnemy();
  if (!rival) return Position();
  const Vec3 way = rival->GetOwnerPosition() - Position();
  return Position() + Normalized(way) * std::max(0.0f, glm::length(way) - Around) * ShareOfTheWay;
}

bool Bot::SelectTreasure() {
  if (!Draws::Chance(botData.stateTreasureRate)) return false;
  const bool wantsGreatChest = WantsGreatChest();
  const Ref<TreasureChestServer> chest =
      FindNearestLoot(player.battleServer->treasureChests, TreasureSearchCentre(), botData.treasureDistance,
                      GetWeaponRange() / 2, [&](const TreasureChestServer& each) {
                        return !each.IsUnlocked() && (wantsGreatChest || !each.IsGreatTreasureChest());
                      });
  if (chest) SetTreasureMoveState(State::TreasureMove, *chest);
  return bool(chest);
}

void Bot::SetTreasureMoveState(State next, TreasureChestServer& chest) {
  if (std::exchange(targetTreasure, &chest) != &chest) treasureMoveFailCount = 0;
  SetNavigationState(next, {.goal = chest.GetOwnerPosition(), .endDistance = 0, .ignoreEnemy = next == State::GotoBank},
                     Draws::Between(10, 15));
}

// Each failure takes it nearer.
bool Bot::IsTreasureInReach() const {
  constexpr float ChestRadius = 2;
  if (!MayFight() || !targetTreasure || targetTreasure->IsUnlocked()) return false;
  const float reach = GetWeaponRange() / 2 / float(1 + treasureMoveFailCount) + ChestRadius;
  return DistanceTo(targetTreasure->GetOwnerPosition()) < reach && player.IsTargetInsight(*targetTreasure, 360);
}

void Bot::NoteTreasureFailure() {
  if (++treasureMoveFailCount < MaxTreasureFailures) return;
  treasureMoveFailCount = 0;
  GiveUp(*targetTreasure);
}

bool Bot::IsTargetTreasureNeedRotate() const {
  constexpr float WidestAngle = 45;
  const Vec3 way = ProjectOnPlane(targetTreasure->GetOwnerPosition() - Position(), Axis::Up);
  return Angle(way, player.GetOwnerRotation() * Axis::Forward) > WidestAngle;
}

void Bot::FaceTreasure() {
  IsTargetTreasureNeedRotate() ? Enter(State::TreasureRotate, Draws::Between(2, 3)) : SetTreasureUnlockState();
}

void Bot::UpdateTreasureRotateState() {
  if (!targetTreasure || targetTreasure->IsUnlocked()) return SelectState();
  RotateToPosition(targetTreasure->GetOwnerPosition());
  if (!IsTargetTreasureNeedRotate()) return SetTreasureUnlockState();
  if (randomActionTimer > 0) return;
  NoteTreasureFailure();
  SetIdleState();
}

void Bot::SetTreasureUnlockState() {
  Enter(State::TreasureUnlock, Draws::Between(30, 35));
  lastSuccessfulAttackTime = localTimer;
}

void Bot::UpdateTreasureUnlockState() {
  constexpr float Patience = 5;
  constexpr float PauseSeconds = 0.2f;
  if (!targetTreasure || randomActionTimer <= 0) return SetIdleState();
  if (localTimer - lastSuccessfulAttackTime > Patience) {
    NoteTreasureFailure();
    return SetRandomMoveState(1);
  }
  if (targetTreasure->IsUnlocked()) return Enter(State::TreasureWait, Draws::Between(1.5f, 2));

  // It lets go between the bursts, which is when some weapons fire.
  Stand();
  const bool isInPause = Repeat(randomActionTimer, botData.attackTimeSpan + PauseSeconds) <= PauseSeconds;
  isInPause ? ReleaseAim() : HoldAim(Trigger::Pulled);
}

void Bot::UpdateTreasureWaitState() {
  constexpr float FarthestPile = 1000;
  ReleaseAim();
  targetTreasure ? MoveToPosition(targetTreasure->GetOwnerPosition(), Pace::Walk) : Stand();
  if (randomActionTimer <= 0 && !TryGatherMoney(FarthestPile)) SetIdleState();
}

bool Bot::IsGuardingGold() const {
  return IsUsersMate() && std::ranges::any_of(player.battleServer->items, [this](const Ref<ItemServer>& pile) {
           return pile->GetState() == ItemState::CanGet && !pile->CanPickUp(player) &&
                  DistanceTo(pile->object->Position()) < botData.gatherMoneyDistance;
         });
}

// --- The jackpot ---

bool Bot::IsTreasureGone() const {
  constexpr float AmongTheGold = 10;
  if (!targetTreasure || !targetTreasure->IsUnlocked()) return !targetTreasure;
  return state != State::GotoBank || DistanceTo(targetTreasure->GetOwnerPosition()) < AmongTheGold;
}

Ref<TreasureChestServer> Bot::FindJackpot() const {
  constexpr float NearlyBroken = 0.5f;
  const Ref<TreasureChestServer> chest = player.battleServer->GetGreatTreasureChest();
  if (!chest || chest->GetState() == TreasureChestState::Exit) return nullptr;
  return chest->BrokenRate() > NearlyBroken ? chest : nullptr;
}

bool Bot::IsAfterGreatChest() const {
  return targetTreasure && targetTreasure == player.battleServer->GetGreatTreasureChest() &&
         (state == State::GotoBank || (state >= State::TreasureMove && state <= State::TreasureWait));
}

bool Bot::IsCalledTo(const TreasureChestServer& jackpot) const {
  constexpr float Earshot = 100, Beside = 20;
  constexpr ptrdiff_t MostTeams = 4;
  const bool isFighting = IsInBattle() || state == State::Battle || state == State::Attacked || state == State::Retreat;
  const bool isRescuing = state == State::Rescue || state == State::RescueWait;
  const Vec3 place = jackpot.GetOwnerPosition();
  const float distance = DistanceTo(place);
  if (isFighting || isRescuing || IsAfterGreatChest() || distance < Beside || distance > Earshot) return false;
  if (player.IsEnemy() || Leader() || !MayFight()) return false;
  return std::ranges::count_if(player.battleServer->players, [&](const Ref<PlayerServer>& other) {
           const bool isThere = !other->IsEnemy() && !other->IsKnockOut() && other->takeOffTime >= 0;
           const Bot* brain = isThere ? BrainOf(*other) : nullptr;
           return brain && brain->IsLeader() && brain->DistanceTo(place) < distance;
         }) < MostTeams;
}

}  // namespace Qel
