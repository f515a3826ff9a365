#include "battle/ai/bots/BotTargets.h"

#include "battle/ai/Draws.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/result/Ranking.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "core/helpers/Vectors.h"

namespace Qel {

namespace {

constexpr float LookInterval = 0.2f;
constexpr float GrudgeSeconds = 4;
constexpr float AllAround = 360;

}  // namespace

BotTargets::BotTargets(PlayerServer& player, const BotSettings& botData)
    : player(player), botData(botData), lookTimer(Draws::Between(0, LookInterval)) {}

void BotTargets::Update(float deltaTime, float searchRangeRate) {
  grudgeTime -= deltaTime;
  secondsOnTarget = isTargetInSight ? secondsOnTarget + deltaTime : 0;
  lookTimer -= deltaTime;
  if (lookTimer <= 0) UpdateTarget(searchRangeRate);
}

// One that it sees comes first, then the one that it has, then any that it remembers.
void BotTargets::UpdateTarget(float searchRangeRate) {
  lookTimer = LookInterval;
  ValidateAllTargetList();
  if (!IsProperTarget(target)) target = nullptr;
  LookAtTarget();
  if (isTargetInSight) return;
  SearchEnemy(botData.enemySearchRadius * searchRangeRate);
  if (const Ref<AimTarget> visible = GetFromVisibleTarget()) {
    SetTarget(visible);
  } else if (!target) {
    SetTarget(GetFromTargetList());
  }
}

void BotTargets::ValidateAllTargetList() {
  for (Ref<AimTarget>& entry : targetList) {
    if (!IsProperTarget(entry)) entry = nullptr;
  }
}

bool BotTargets::IsNewEnemy(const Ref<AimTarget>& candidate) const {
  return std::ranges::count(targetList, candidate) == 0;
}

void BotTargets::AddToTargetList(Ref<AimTarget> candidate) {
  if (!IsProperTarget(candidate) || !IsNewEnemy(candidate)) return;
  const auto free = std::ranges::find_if(targetList, [](const Ref<AimTarget>& entry) { return !entry; });
  if (free != targetList.end()) *free = candidate;
}

void BotTargets::NoteAttacker(Ref<AimTarget> attacker) {
  lastAttacker = attacker;
  grudgeTime = GrudgeSeconds;
}

void BotTargets::JoinFight(Ref<AimTarget> opponent) {
  if (!opponent || (grudgeTime > 0 && opponent != lastAttacker)) return;
  NoteAttacker(opponent);
  AddToTargetList(opponent);
}

void BotTargets::SetTarget(Ref<AimTarget> next) {
  if (std::exchange(target, next) == next) return;
  secondsOnTarget = 0;
  LookAtTarget();
}

Ref<AimTarget> BotTargets::Target() const { return target && target->IsValidAimTarget() ? target : nullptr; }

bool BotTargets::IsOpponent(const Ref<AimTarget>& candidate) const {
  if (!candidate || !candidate->IsValidAimTarget()) return false;
  if (candidate->TeamId() == player.teamId) return bool(candidate.As<TreasureChestServer>());
  const Ref<PlayerServer> other = candidate.As<PlayerServer>();
  return !other || !(other->flag.isInvisible.Value() || other->flag.isInvincible.Value());
}

bool BotTargets::IsProperTarget(const Ref<AimTarget>& candidate) const {
  if (!candidate) return false;
  if (candidate == lastAttacker && grudgeTime > 0) return IsOpponent(candidate);
  return IsTargetInChaseRange(*candidate) && IsOpponent(candidate) &&
         (candidate == target || MayStartFightWith(candidate));
}

bool BotTargets::IsTargetInChaseRange(const AimTarget& candidate) const {
  return !IsDistanceGreater(candidate.GetOwnerPosition(), player.GetOwnerPosition(), botData.chaseDistanceMax);
}

bool BotTargets::MayStartFightWith(const Ref<AimTarget>& candidate) const {
  if (candidate.As<TreasureChestServer>()) return true;
  const StateBattleRule& rule = *player.battle->rule;
  const bool isRobbery = rule.TeamProgress() == TeamSurvivalProgress::PlayingRobberyPhase;
  const float reach = botData.chaseDistanceMax * (isRobbery ? botData.aggressionCurve.Evaluate(rule.GameTime()) : 1);
  if (IsDistanceGreater(candidate->GetOwnerPosition(), player.GetOwnerPosition(), reach)) return false;

  // A user who is ahead can stand more attackers than one who isn't.
  const Ref<PlayerServer> user = candidate.As<PlayerServer>();
  if (!user || user->IsBot() || botData.maxAttackersOnUser <= 0 || IsAhead(*user)) return true;
  return std::ranges::count_if(player.battleServer->players, [&](const Ref<PlayerServer>& other) {
           return other->IsBot() && !other->IsKnockOut() && other->attackTarget == candidate;
         }) < botData.maxAttackersOnUser;
}

bool BotTargets::IsAhead(const PlayerServer& player) {
  constexpr int32_t LastPlaceOfTheLeaders = 3;
  return Ranking::HasReachedRankInValue(player) && player.status.realtimeRank <= LastPlaceOfTheLeaders;
}

Ref<PlayerServer> BotTargets::GetNearestEnemy() const {
  Ref<PlayerServer> nearest;
  float nearestSqrDistance = std::numeric_limits<float>::max();
  for (const Ref<PlayerServer>& other : player.battleServer->players) {
    const float sqrDistance = SqrDistance(other->GetOwnerPosition(), player.GetOwnerPosition());
    if (sqrDistance >= nearestSqrDistance || other->IsEnemy() || !IsOpponent(other)) continue;
    nearest = other;
    nearestSqrDistance = sqrDistance;
  }
  return nearest;
}

bool BotTargets::CanSee(const AimTarget& candidate, float sightAngle) const {
  return player.IsTargetInsight(candidate, sightAngle);
}

void BotTargets::SearchEnemy(float searchRadius) {
  for (const Ref<PlayerServer>& other : player.battleServer->players) {
    if (!IsProperTarget(other) || !IsNewEnemy(other)) continue;
    const bool isNear = IsDistanceLess(other->GetOwnerPosition(), player.GetOwnerPosition(), searchRadius);
    if (isNear || CanSee(*other, AllAround)) AddToTargetList(other);
  }
}

Ref<AimTarget> BotTargets::GetFromVisibleTarget() const {
  const auto found = std::ranges::find_if(targetList, [this](const Ref<AimTarget>& entry) {
    return entry && entry != target && CanSee(*entry, botData.sightAngle);
  });
  return found == targetList.end() ? nullptr : *found;
}

Ref<AimTarget> BotTargets::GetFromTargetList() const {
  const auto found = std::ranges::find_if(targetList, [](const Ref<AimTarget>& entry) { return bool(entry); });
  return found == targetList.end() ? nullptr : *found;
}

void BotTargets::LookAtTarget() { isTargetInSight = target && CanSee(*target, AllAround); }

}  // namespace Qel
