/*
 * Chooses whom a bot fights from a small list of remembered candidates. UpdateTarget first clears
 * the entries that are no longer proper. It then keeps the current target or picks another from
 * the list, and fills the list from the server's players only when the old target is lost. Callers
 * can add candidates or set the target directly. The target is held apart from the list, so
 * clearing a slot does not drop it.
 */
#include "battle/ai/bots/BotTargets.h"

#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "core/helpers/Vectors.h"

namespace Qel {

void BotTargets::UpdateTarget() {
  ValidateAllTargetList();
  if (!IsProperTarget(target)) {
    SearchEnemy();
    target = GetFromVisibleTarget();
    // Someone remembered but out of view is still better than nobody.
    if (!target) target = GetFromTargetList();
  } else if (!player.IsTargetInsight(*target, botData.sightAngle)) {
    // A target that is merely out of view gives way to a visible one from the list, without a new
    // search. If there is none, the target becomes empty and the next call searches.
    target = GetFromVisibleTarget();
  }
}

void BotTargets::ValidateAllTargetList() {
  for (Ref<AimTarget>& entry : targetList) {
    // An empty entry marks a free slot for AddToTargetList.
    if (!IsProperTarget(entry)) entry = nullptr;
  }
}

bool BotTargets::IsNewEnemy(const Ref<AimTarget>& candidate) const {
  return std::ranges::count(targetList, candidate) == 0;
}

void BotTargets::AddToTargetList(Ref<AimTarget> candidate) {
  // An empty candidate must be turned away here, since it would match the free slots. When all
  // four slots are taken, the newcomer is dropped.
  if (!IsOpponent(candidate) || !IsNewEnemy(candidate)) return;
  const auto free = std::ranges::find_if(targetList, [](const Ref<AimTarget>& entry) { return !entry; });
  if (free != targetList.end()) *free = candidate;
}

Ref<AimTarget> BotTargets::Target() const { return target && target->IsValidAimTarget() ? target : nullptr; }

bool BotTargets::IsOpponent(const Ref<AimTarget>& candidate) const {
  if (!candidate || !candidate->IsValidAimTarget()) return false;
  // Of its own team a bot shoots only at treasure chests.
  if (candidate->TeamId() == player.teamId) return bool(candidate.As<TreasureChestServer>());
  const Ref<PlayerServer> other = candidate.As<PlayerServer>();
  return !other || !(other->flag.isInvisible.Value() || other->flag.isInvincible.Value());
}

bool BotTargets::IsProperTarget(const Ref<AimTarget>& candidate) const {
  return IsOpponent(candidate) && IsTargetInChaseRange(*candidate);
}

bool BotTargets::IsTargetInChaseRange(const AimTarget& candidate) const {
  return !IsDistanceGreater(candidate.GetOwnerPosition(), player.GetOwnerPosition(), botData.chaseDistanceMax);
}

Ref<PlayerServer> BotTargets::GetNearestEnemy() const {
  Ref<PlayerServer> nearest;
  float nearestSqrDistance = std::numeric_limits<float>::max();
  for (const Ref<PlayerServer>& other : player.battleServer->players) {
    const float sqrDistance = SqrDistance(other->GetOwnerPosition(), player.GetOwnerPosition());
    // No range limit applies here, unlike in IsProperTarget.
    if (sqrDistance >= nearestSqrDistance || other->IsEnemy() || !IsOpponent(other)) continue;
    nearest = other;
    nearestSqrDistance = sqrDistance;
  }
  return nearest;
}

void BotTargets::SearchEnemy() {
  constexpr float AllAround = 360;
  // With an enemySearchRadius of 20, a detectRange of 1.5 makes this 30 metres.
  const float searchRadius = botData.enemySearchRadius * player.Balance().detectRange;
  for (const Ref<PlayerServer>& other : player.battleServer->players) {
    if (!IsProperTarget(other) || !IsNewEnemy(other)) continue;
    const bool isNear = IsDistanceLess(other->GetOwnerPosition(), player.GetOwnerPosition(), searchRadius);
    // Anyone near is noticed even unseen; those further off must be in sight, though at any angle.
    // Both must be within the chase range.
    if (isNear || player.IsTargetInsight(*other, AllAround)) AddToTargetList(other);
  }
}

Ref<AimTarget> BotTargets::GetFromVisibleTarget() const {
  const auto found = std::ranges::find_if(targetList, [this](const Ref<AimTarget>& entry) {
    // IsProperTarget also rejects empty slots, so it must come before the entry is dereferenced.
    // The first match in list order wins, not the nearest.
    return IsProperTarget(entry) && player.IsTargetInsight(*entry, botData.sightAngle);
  });
  return found == targetList.end() ? nullptr : *found;
}

Ref<AimTarget> BotTargets::GetFromTargetList() const {
  const auto found =
      std::ranges::find_if(targetList, [this](const Ref<AimTarget>& entry) { return IsProperTarget(entry); });
  return found == targetList.end() ? nullptr : *found;
}

}  // namespace Qel
