// How a bot walks a path, and keeps up with its leader.

#include "battle/ai/Draws.h"
#include "battle/ai/bots/PlayerIntelligenceBotControlPlayer.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerServer.h"
#include "core/helpers/Vectors.h"

namespace Qel {

namespace {

using Bot = PlayerIntelligenceBotControlPlayer;

constexpr float DashDistance = 10;  // nearer goals are walked to
constexpr float FormationDistance = 3;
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
    case Walking: return MoveToPosition(navi.Waypoint(), route.allowDash && distance > DashDistance);
    case Arrived: return EndNavigationState();
    case NotFound: return GiveUpNavigation();
  }
}

bool Bot::LeaveNavigationEarly() {
  constexpr float ChaseSlack = 1.5f;
  const bool seeksTreasure = state == State::TreasureMove || state == State::GotoBank;
  if (!route.ignoreEnemy && IsTargetAttackable()) {
    SetAttackState();
  } else if (state == State::Chase && IsFarFromLeader(ChaseSlack)) {
    SetFollowState();
  } else if (seeksTreasure && IsTreasureInReach()) {
    SetTreasureUnlockState();
  } else if (stateTimer < 0 || (state == State::Chase && !targets.Target()) ||
             (seeksTreasure && (!targetTreasure || targetTreasure->IsUnlocked())) ||
             (state == State::GatherMoney && (!targetMoney || targetMoney->GetState() != ItemState::CanGet))) {
    SelectState();
  } else {
    return false;
  }
  return true;
}

void Bot::EndNavigationState() {
  switch (state) {
    case State::SafeMove:
      return Enter(State::WatchDirection, Draws::Between(botData.randomMoveTimerMin, botData.randomMoveTimerMax) / 4);
    // It has come as near as it can, and that is not near enough.
    case State::GatherMoney:
    case State::TreasureMove:
    case State::GotoBank: return GiveUpNavigation();
    case State::Chase:
      if (!targets.IsTargetInSight()) return SetRandomMoveState(1);
      break;
    case State::Patrol: ++patrolPointIndex; break;
    default: break;
  }
  SetIdleState();
}

void Bot::GiveUpNavigation() {
  if (state == State::GatherMoney) GiveUp(*targetMoney);
  if (state == State::TreasureMove) GiveUp(*targetTreasure);
  SetRandomMoveState(0.7f);
}

bool Bot::IsJammed(float deltaTime) {
  constexpr float LeastProgress = 0.5f;
  constexpr float Patience = 1.2f;
  const PlayerStateId doing = player.GetState();
  const bool isFree = doing == PlayerStateId::Idle || doing == PlayerStateId::Walk || doing == PlayerStateId::Dash;
  if (isFree && DistanceTo(lastProgressPosition) < LeastProgress) return (jammedTime += deltaTime) > Patience;
  lastProgressPosition = Position();
  jammedTime = 0;
  return false;
}

// --- Following. GetFormationPosition and SetFollowState need a leader ---

Vec3 Bot::GetFormationPosition() const {
  return Leader()->GetOwnerPosition() + Leader()->GetOwnerRotation() * formationOffset;
}

bool Bot::IsFarFromLeader(float slack) const {
  const Ref<PlayerServer> followed = Leader();
  return followed && !followed->flag.isInvisible.Value() &&
         DistanceTo(followed->GetOwnerPosition()) > botData.followDistance * slack;
}

void Bot::SetFollowState() {
  const Vec3 way = GetFormationPosition() - Position();
  const float distance = glm::length(way);
  if (distance < NavigationStartDistance && std::abs(way.y) < 1 && IsWayFree(way, distance)) {
    Enter(State::Follow, Draws::Between(1, 2));
  } else {
    // Its own place may lie within a wall; the leader's never does.
    SetNavigationState(State::FollowNavigation,
                       {.goal = Leader()->GetOwnerPosition(), .endDistance = FormationDistance}, Draws::Between(2, 3));
  }
}

void Bot::UpdateFollowState(float deltaTime) {
  ReleaseAim();
  if (!Leader() || stateTimer < 0 || IsTargetAttackable()) return SelectState();
  if (IsJammed(deltaTime)) return SetRandomMoveState(0.7f);
  const Vec3 place = GetFormationPosition();
  if (DistanceTo(place) < FormationDistance) return SetIdleState();
  MoveToPosition(place, DistanceTo(place) > DashDistance || Leader()->IsDashActionState());
}

}  // namespace Qel
