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

constexpr int MaxTreasureFailures = 3;

}  // namespace

// A follower takes only what lies near its leader.
template <class Loot, class Test>
Ref<Loot> Bot::FindNearestLoot(const std::vector<Ref<Loot>>& candidates, float maxDistance, Test isWanted) const {
  constexpr Vec3 Effort{1, 4, 1};  // the way up to a roof is long
  const Vec3 here = Position();
  const Ref<PlayerServer> followed = Leader();
  Ref<Loot> nearest;
  float nearestSqrDistance = maxDistance * maxDistance;
  for (const Ref<Loot>& loot : candidates) {
    if (!loot || !isWanted(*loot)) continue;
    const Vec3 place = loot->object->Position();
    const float sqrDistance = SquaredLength((place - here) * Effort);
    if (sqrDistance >= nearestSqrDistance || std::ranges::count(givenUpIds, loot->GetObjectId()) > 0) continue;
    if (followed && IsDistanceGreater(place, followed->GetOwnerPosition(), botData.followDistance)) continue;
    nearest = loot;
    nearestSqrDistance = sqrDistance;
  }
  return nearest;
}

void Bot::GiveUp(const NetworkShared& loot) {
  std::shift_right(givenUpIds.begin(), givenUpIds.end(), 1);
  givenUpIds.front() = loot.GetObjectId();
}

bool Bot::SelectMoney() {
  if (!Draws::Chance(botData.stateGatherMoneyRate)) return false;
  targetMoney =
      FindNearestLoot(player.battleServer->items, botData.gatherMoneyDistance, [this](const ItemServer& item) {
        return item.GetState() == ItemState::CanGet && item.goldValue >= botData.gatherMoneyMinValue &&
               item.CanPickUp(player.GetObjectId());
      });
  if (!targetMoney) return false;
  SetNavigationState(State::GatherMoney, {.goal = targetMoney->object->Position(), .endDistance = 0},
                     Draws::Between(10, 15));
  return true;
}

bool Bot::SelectTreasure() {
  if (!Draws::Chance(botData.stateTreasureRate)) return false;
  const Ref<TreasureChestServer> chest =
      FindNearestLoot(player.battleServer->treasureChests, botData.treasureDistance,
                      [](const TreasureChestServer& each) { return !each.IsUnlocked(); });
  if (chest) SetTreasureMoveState(State::TreasureMove, *chest);
  return bool(chest);
}

void Bot::SetTreasureMoveState(State next, TreasureChestServer& chest) {
  if (std::exchange(targetTreasure, &chest) != &chest) treasureMoveFailCount = 0;
  SetNavigationState(next, {.goal = chest.GetOwnerPosition(), .endDistance = 0}, Draws::Between(10, 15));
}

// It goes near, so that it is the first at the gold, and nearer after each failure.
bool Bot::IsTreasureInReach() const {
  constexpr float FarthestShot = 8;
  constexpr float ChestRadius = 2;
  if (!MayFight() || !targetTreasure || targetTreasure->IsUnlocked()) return false;
  const float reach = std::min(GetWeaponRange(), FarthestShot) / float(1 + treasureMoveFailCount) + ChestRadius;
  return DistanceTo(targetTreasure->GetOwnerPosition()) < reach && player.IsTargetInsight(*targetTreasure, 360);
}

void Bot::SetTreasureUnlockState() {
  Enter(State::TreasureUnlock, botData.attackTimeSpan);
  lastSuccessfulAttackAt = localTimer;
  moveDirection = {};
}

void Bot::UpdateTreasureUnlockState() {
  constexpr float Patience = 4;
  constexpr float PauseSeconds = 0.2f;
  if (!targetTreasure) return SetIdleState();
  if (targetTreasure->IsUnlocked()) return Enter(State::TreasureWait, Draws::Between(1.1f, 1.5f));
  if (IsTargetAttackable()) return SetAttackState();
  if (localTimer - lastSuccessfulAttackAt > Patience) {
    if (++treasureMoveFailCount >= MaxTreasureFailures) GiveUp(*targetTreasure);
    return SetRandomMoveState(1);
  }

  // It lets go between the bursts, which is when some weapons fire.
  Stand();
  stateTimer > 0 ? HoldAim(true) : ReleaseAim();
  if (stateTimer < -PauseSeconds) stateTimer = botData.attackTimeSpan;
}

}  // namespace Qel
