// How a bot walks a path, and keeps up with its leader.

#include "battle/ai/Draws.h"
#include "battle/ai/bots/PlayerIntelligenceBotControlPlayer.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerServer.h"
#include "core/helpers/SceneHelpers.h"
#include "core/helpers/Vectors.h"

namespace Qel {

namespace {

using Bot = PlayerIntelligenceBotControlPlayer;

constexpr float DashDistance = 10;  // nearer goals are walked to
constexpr float SidestepSeconds = 0.7f;
constexpr float FormationDistance = 3;
constexpr float JoinFightDistance = 10;
constexpr float NavigationStartDistance = 25;

}  // namespace

void Bot::SetNavigationState(State next, const Route& nextRoute, float seconds) {
  Enter(next, seconds);
  route = nextRoute;
  navi.FindPath(Position(), route.goal);
}

void Bot::UpdateNavigationState(float deltaTime) {
  ReleaseAim();
  if (LeaveNavigationEarly()) return;
  if (IsJammed(deltaTime)) return GiveUpNavigation();

  const float distance = DistanceTo(route.goal);
  const bool seeksSight = state == State::Chase && !targets.IsTargetInSight();
  if (distance < route.endDistance && !seeksSight) return EndNavigationState();
  switch (navi.Update(Position())) {
    using enum PlayerNavigator::Status;
    case Searching: return;  // the stick stays as it is for these few frames
    case Walking: return MoveToPosition(navi.GetWaypoint(), distance > DashDistance ? Pace::Dash : Pace::Walk);
    case Arrived: {
      constexpr float NearEnough = 2;
      const bool seeksLoot = state == State::GatherMoney || state == State::TreasureMove || state == State::GotoBank;
      const bool isOutOfReach = seeksLoot || distance > route.endDistance + NearEnough;
      return isOutOfReach ? GiveUpNavigation() : EndNavigationState();
    }
    case NotFound: return GiveUpNavigation();
  }
}

bool Bot::LeaveNavigationEarly() {
  const bool seeksTreasure = state == State::TreasureMove || state == State::GotoBank;
  const bool isTimed = state == State::FollowNavigation || state == State::Chase || state == State::Hunt ||
                       state == State::GotoBank || state == State::SafeMove;
  const bool isGoalGone =
      (state == State::Chase && !targets.Target()) ||
      (state == State::Rescue && (!rescueTarget || rescueTarget->GetState() != PlayerStateId::Dying)) ||
      (seeksTreasure && IsTreasureGone()) ||
      (state == State::GatherMoney && (!targetMoney || targetMoney->GetState() != ItemState::CanGet));
  if (!route.ignoreEnemy && IsTargetAttackable()) {
    SetAttackState();
  } else if (state == State::Chase && IsFarFromLeader()) {
    SetFollowState();
  } else if (seeksTreasure && IsTreasureInReach()) {
    FaceTreasure();
  } else if (state == State::SafeMove && randomActionTimer <= 0) {
    SetWatchDirection(watchDirAngle);
  } else if (isGoalGone || (isTimed && randomActionTimer < 0)) {
    SelectState();
  } else {
    return false;
  }
  return true;
}

void Bot::EndNavigationState() {
  switch (state) {
    case State::SafeMove: return SetWatchDirection(watchDirAngle);
    case State::Rescue:
      if (IsSafeToRescue() && DistanceTo(rescueTarget->GetOwnerPosition()) <= route.endDistance)
        return SetRescueWaitState();
      break;
    case State::Hunt:
      // The bot takes on its prey from further away than anybody else.
      if (!targets.Target() && targets.IsOpponent(prey) && targets.IsTargetInChaseRange(*prey)) targets.SetTarget(prey);
      return targets.Target() && MayFight() ? SetBattleState() : SetRandomMoveState(1);
    case State::Chase:
      if (!IsTargetAttackable()) return SetRandomMoveState(1);
      break;
    case State::Patrol:
      if (IsArrivedPatrolPosition()) ++curPatrolPointIndex;
      break;
    default: break;
  }
  SetIdleState();
}

void Bot::GiveUpNavigation() {
  if (state == State::GatherMoney) GiveUp(*targetMoney);
  if (state == State::TreasureMove) GiveUp(*targetTreasure);
  SetRandomMoveState(SidestepSeconds);
}

// A path may end a little short of a point that is marked by a small box.
bool Bot::IsArrivedPatrolPosition() const {
  constexpr float Near = 1.5f;
  const std::vector<Ref<SceneObject>>& points = player.enemySpawnArea->patrolPosition;
  return IsOBBInclude(*points[curPatrolPointIndex % points.size()], Position()) || DistanceTo(route.goal) < Near;
}

bool Bot::IsJammed(float deltaTime) {
  constexpr float LeastProgress = 0.5f;
  const PlayerStateId doing = player.GetState();
  const bool isFree = doing == PlayerStateId::Idle || doing == PlayerStateId::Walk || doing == PlayerStateId::Dash;
  if (isFree && DistanceTo(naviLastPosition) < LeastProgress) return (naviJammedTime += deltaTime) > botData.jamTime;
  naviLastPosition = Position();
  naviJammedTime = 0;
  return false;
}

// --- Following. GetFormationPosition and SetFollowState need a leader ---

Vec3 Bot::GetFormationPosition() const {
  return Leader()->GetOwnerPosition() + Leader()->GetOwnerRotation() * formationOffset;
}

bool Bot::IsFarFromLeader() const {
  const Ref<PlayerServer> followed = Leader();
  return followed && !followed->flag.isInvisible.Value() &&
         DistanceTo(followed->GetOwnerPosition()) > botData.followDistance;
}

void Bot::SetFollowState() {
  const Vec3 way = GetFormationPosition() - Position();
  const float distance = glm::length(way);
  if (distance < NavigationStartDistance && std::abs(way.y) < 1 && IsWayFree(way, distance)) {
    Enter(State::Follow, Draws::Between(1, 2));
  } else if (DistanceTo(Leader()->GetOwnerPosition()) < FormationDistance) {
    Loiter();  // a path to the leader would end where it begins
  } else {
    // Its own place may lie within a wall; the leader's never does.
    SetNavigationState(State::FollowNavigation,
                       {.goal = Leader()->GetOwnerPosition(), .endDistance = FormationDistance, .ignoreEnemy = true},
                       Draws::Between(2, 3));
  }
}

void Bot::UpdateFollowState(float deltaTime) {
  ReleaseAim();
  if (!Leader() || randomActionTimer < 0) return SelectState();
  if (IsJammed(deltaTime)) return SetRandomMoveState(SidestepSeconds);
  const Vec3 place = GetFormationPosition();
  if (DistanceTo(place) < JoinFightDistance && IsLeaderInBattle() && IsTargetAttackable()) return SetBattleState();
  if (DistanceTo(place) < FormationDistance) return SetIdleState();
  MoveToPosition(place, DistanceTo(place) > DashDistance || Leader()->IsDashActionState() ? Pace::Dash : Pace::Walk);
}

// --- Its user's domes, fires and the like ---

void Bot::KeepOutOfHazards(float deltaTime) {
  constexpr float Margin = 1, StepLength = 1, DashLength = 3, LeastShareAside = 0.5f;
  hazards.Update(deltaTime);
  const Vec3 wayOut = hazards.WayOut(Position(), Margin);
  if (wayOut != Vec3()) return LeaveHazard(wayOut);
  if (!Key().isInputWalk) return;

  const Vec3 direction = Key().worldDirection;
  const float ahead = player.GetState() == PlayerStateId::Dash ? DashLength : StepLength;
  const Vec3 wayBack = hazards.WayOut(Position() + direction * ahead, Margin);
  if (wayBack == Vec3()) return;
  const Vec3 aside = ProjectOnPlane(direction, wayBack);
  glm::length(aside) > LeastShareAside ? Walk(aside) : Stand();
}

// It rolls once, and runs on.
void Bot::LeaveHazard(const Vec3& wayOut) {
  constexpr std::array Detours{0.0f, 45.0f, -45.0f, 90.0f, -90.0f};
  constexpr float Room = 3, RunLength = 10, SecondsBetweenRolls = 3;
  Vec3 way = wayOut;
  for (const float yaw : Detours) {
    way = FromEuler({0, yaw, 0}) * wayOut;
    if (IsWayFree(way, Room)) break;
  }
  ReleaseKeys();
  if (player.GetState() == PlayerStateId::Dodge) nextRollAt = localTimer + SecondsBetweenRolls;
  localTimer >= nextRollAt ? Dodge(way) : MoveToPosition(Position() + way * RunLength, Pace::Dash);
}

}  // namespace Qel
