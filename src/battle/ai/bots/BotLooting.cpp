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

// Searches for the nearest wanted loot that the bot has not given up on. Empty if none lies within
// maxDistance.
template <class Loot, class Test>
Ref<Loot> Bot::FindNearestLoot(const std::vector<Ref<Loot>>& candidates, float maxDistance, Test isWanted) const {
  // A pile 3 metres straight up counts as 12 metres away, so a search within 10 metres passes it
  // over.
  constexpr Vec3 Effort{1, 4, 1};  // the way up to a roof is long
  Ref<Loot> nearest;
  float nearestSqrDistance = maxDistance * maxDistance;
  for (const Ref<Loot>& loot : candidates) {
    if (!isWanted(*loot)) continue;
    const float sqrDistance = SquaredLength((loot->object->Position() - Position()) * Effort);
    if (sqrDistance >= nearestSqrDistance || std::ranges::count(givenUpIds, loot->GetObjectId()) > 0) continue;
    nearest = loot;
    nearestSqrDistance = sqrDistance;
  }
  return nearest;
}

// The newest id goes to the front and the oldest drops off the end, so loot that was given up
// becomes eligible again once enough others have followed it.
void Bot::GiveUp(const NetworkShared& loot) {
  std::shift_right(givenUpIds.begin(), givenUpIds.end(), 1);
  givenUpIds.front() = loot.GetObjectId();
}

// Overwrites targetMoney even when it finds nothing, which leaves it empty.
bool Bot::TryGatherMoney(float maxDistance) {
  targetMoney = FindNearestLoot(player.battleServer->items, maxDistance, [this](const ItemServer& item) {
    return item.GetState() == ItemState::CanGet && item.goldValue >= botData.gatherMoneyMinValue &&
           item.CanPickUp(player);
  });
  if (!targetMoney) return false;
  // No distance is below an endDistance of 0, so being close never ends this walk. It goes on
  // until the item can no longer be taken, the navigation gives up or the state changes for
  // another reason.
  SetNavigationState(State::GatherMoney,
                     {.goal = targetMoney->object->Position(), .endDistance = 0, .ignoreEnemy = true});
  return true;
}

void Bot::SetGatherMoneyState() {
  constexpr float FarthestPile = 1000;
  if (!TryGatherMoney(FarthestPile)) SetIdleState();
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
  // Failures add up only over attempts at the same chest; another one starts from zero.
  if (std::exchange(targetTreasure, &chest) != &chest) treasureMoveFailCount = 0;
  // Only on the way to GotoBank are enemies ignored, and only there does LeaveNavigationEarly heed
  // the time limit.
  SetNavigationState(next, {.goal = chest.GetOwnerPosition(), .endDistance = 0, .ignoreEnemy = next == State::GotoBank},
                     Draws::Between(10, 15));
}

// Each failure takes it nearer.
bool Bot::IsTreasureInReach() const {
  constexpr float ChestRadius = 2;
  if (!MayFight() || !targetTreasure || targetTreasure->IsUnlocked()) return false;
  // With a weapon range of 12 the reach is 8 metres at first, then 5, 4 and 3.5 after one, two and
  // three failures.
  const float reach = GetWeaponRange() / 2 / float(1 + treasureMoveFailCount) + ChestRadius;
  return DistanceTo(targetTreasure->GetOwnerPosition()) < reach && player.IsTargetInsight(*targetTreasure, 360);
}

// Needs a targetTreasure, which both callers check first. The fourth failure puts the chest on the
// given-up list and clears the count for a later attempt.
void Bot::NoteTreasureFailure() {
  if (++treasureMoveFailCount < MaxTreasureFailures) return;
  treasureMoveFailCount = 0;
  GiveUp(*targetTreasure);
}

bool Bot::IsTargetTreasureNeedRotate() const {
  constexpr float WidestAngle = 45;
  // Height is left out, so a chest above or below the bot does not count as turned away from.
  const Vec3 way = ProjectOnPlane(targetTreasure->GetOwnerPosition() - Position(), Axis::Up);
  return Angle(way, player.GetOwnerRotation() * Axis::Forward) > WidestAngle;
}

void Bot::FaceTreasure() {
  IsTargetTreasureNeedRotate() ? Enter(State::TreasureRotate, Draws::Between(2, 3)) : SetTreasureUnlockState();
}

void Bot::UpdateTreasureRotateState() {
  if (!targetTreasure) return SetIdleState();
  if (targetTreasure->IsUnlocked()) return SetGatherMoneyState();
  RotateToPosition(targetTreasure->GetOwnerPosition());
  if (!IsTargetTreasureNeedRotate()) return SetTreasureUnlockState();
  // Time is checked after the angle, so a turn completed in the last frame is no failure.
  if (randomActionTimer > 0) return;
  NoteTreasureFailure();
  SetIdleState();
}

void Bot::SetTreasureUnlockState() {
  Enter(State::TreasureUnlock, Draws::Between(30, 35));
  // Starts the clock for Patience. A time left from an earlier fight could count as a failure in
  // the very first frame.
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
  // With an attackTimeSpan of 1 the cycle lasts 1.2 seconds. A timer at 33 leaves 0.6, so the
  // trigger is pulled; at 32.5 it leaves 0.1, so it is let go.
  const bool isInPause = Repeat(randomActionTimer, botData.attackTimeSpan + PauseSeconds) <= PauseSeconds;
  isInPause ? ReleaseAim() : HoldAim(Trigger::Pulled);
}

void Bot::UpdateTreasureWaitState() {
  ReleaseAim();
  // The chest may vanish during the wait. The bot then stands still until the time is up, and
  // looks for gold all the same.
  targetTreasure ? MoveToPosition(targetTreasure->GetOwnerPosition(), Pace::Walk) : Stand();
  if (randomActionTimer <= 0) SetGatherMoneyState();
}

}  // namespace Qel
