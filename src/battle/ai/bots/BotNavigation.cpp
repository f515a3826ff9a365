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

// The goal is stored as a fixed point. If whoever stands there moves on, the walk still leads to
// the old place until a state sets a new route.
void Bot::SetNavigationState(State next, const Route& nextRoute, float seconds) {
  Enter(next, seconds);
  route = nextRoute;
  navi.FindPath(Position(), route.goal);
}

// The early exits come first, because they may already have entered another state, for which the
// rest of this step would be wrong.
void Bot::UpdateNavigationState(float deltaTime) {
  ReleaseAim();
  if (LeaveNavigationEarly()) return;
  if (IsJammed(deltaTime)) return GiveUpNavigation();

  const float distance = DistanceTo(route.goal);
  // A chaser that is close enough but cannot see its target keeps walking, for instance around a
  // corner.
  const bool seeksSight = state == State::Chase && !IsTargetInSight();
  if (distance < route.endDistance && !seeksSight) return EndNavigationState();
  switch (navi.Update(Position())) {
    using enum PlayerNavigator::Status;
    case Searching: return;  // the stick stays as it is for these few frames
    case Walking: return MoveToPosition(navi.GetWaypoint(), distance > DashDistance ? Pace::Dash : Pace::Walk);
    // The path has ended, perhaps short of the goal. An endDistance of 3 accepts anything up to 5
    // metres. Loot that is still the goal at this point was not obtained by walking there, so it
    // counts as out of reach at any distance.
    case Arrived: {
      constexpr float NearEnough = 2;
      const bool seeksLoot = state == State::GatherMoney || state == State::TreasureMove || state == State::GotoBank;
      const bool isOutOfReach = seeksLoot || distance > route.endDistance + NearEnough;
      return isOutOfReach ? GiveUpNavigation() : EndNavigationState();
    }
    case NotFound: return GiveUpNavigation();
  }
}

// True means that another state has been chosen and the caller must stop. The order of the
// branches is their priority: a fight comes before the leader, and both come before a lost goal or
// a time limit.
bool Bot::LeaveNavigationEarly() {
  constexpr float AmongTheGold = 10;
  const bool seeksTreasure = state == State::TreasureMove || state == State::GotoBank;
  const bool isBroken = targetTreasure && targetTreasure->IsUnlocked();
  const bool isTimed = state == State::FollowNavigation || state == State::Chase || state == State::Hunt ||
                       state == State::GotoBank || state == State::SafeMove;
  // EndNavigationState and GiveUpNavigation use rescueTarget, targetMoney and targetTreasure
  // without a check of their own. They rely on these tests having left the state when one is
  // empty.
  const bool isGoalGone =
      (state == State::Chase && !targets.Target()) ||
      (state == State::Rescue && (!rescueTarget || rescueTarget->GetState() != PlayerStateId::Dying)) ||
      (seeksTreasure && !targetTreasure) || (state == State::TreasureMove && isBroken) ||
      (state == State::GatherMoney && (!targetMoney || targetMoney->GetState() != ItemState::CanGet));
  // Comes before the attack test, so that this judges the target chosen in this frame.
  if (!route.ignoreEnemy) UpdateTarget();
  if (!route.ignoreEnemy && IsTargetAttackable()) {
    SetAttackState();
  } else if (state == State::Chase && IsFarFromLeader()) {
    // A chase must not draw a follower away from its leader.
    SetFollowState();
  } else if (state == State::GotoBank && isBroken && DistanceTo(route.goal) < AmongTheGold) {
    // Unlike in TreasureMove, a broken chest does not end this walk at once: the bot goes on until
    // it is within 10 metres of the goal, and then gathers the gold.
    SetGatherMoneyState();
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

// Cases that return choose the next state themselves; those that break end in idle.
void Bot::EndNavigationState() {
  switch (state) {
    case State::SafeMove: return SetWatchDirection(watchDirAngle);
    case State::Rescue:
      // Measured to where the mate is now, as the goal is only where it was when the walk began.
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
      // The index just grows; it is wrapped where it is used, so that after the last point the
      // round starts again.
      if (IsArrivedPatrolPosition()) ++curPatrolPointIndex;
      break;
    default: break;
  }
  SetIdleState();
}

void Bot::GiveUpNavigation() {
  // Without this the next search could pick the same unreachable loot again.
  if (state == State::GatherMoney) GiveUp(*targetMoney);
  if (state == State::TreasureMove) GiveUp(*targetTreasure);
  SetRandomMoveState(SidestepSeconds);
}

// A path may end a little short of a point that is marked by a small box.
bool Bot::IsArrivedPatrolPosition() const {
  constexpr float Near = 1.5f;
  const std::vector<Ref<SceneObject>>& points = player.enemySpawnArea->patrolPosition;
  // Needs at least one patrol point. With 4 points, an index of 5 means the second one.
  return IsOBBInclude(*points[curPatrolPointIndex % points.size()], Position()) || DistanceTo(route.goal) < Near;
}

// The remembered position moves along only once the bot is half a metre away from it. With a
// jamTime of 2, a bot that needs more than 2 seconds for that half metre is jammed. In states
// other than these three it may be held in place for good reason, so the clock starts afresh.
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
  // The offset is in the leader's own frame, so the place swings around as the leader turns.
  return Leader()->GetOwnerPosition() + Leader()->GetOwnerRotation() * formationOffset;
}

// Without a leader, or with an invisible one, the bot never counts as far away.
bool Bot::IsFarFromLeader(const Vec3& offset) const {
  const Ref<PlayerServer> followed = Leader();
  return followed && !followed->flag.isInvisible.Value() &&
         DistanceTo(followed->GetOwnerPosition() + followed->GetOwnerRotation() * offset) > botData.followDistance;
}

void Bot::SetFollowState() {
  const Vec3 way = GetFormationPosition() - Position();
  const float distance = glm::length(way);
  // The straight way is taken only if it is short, nearly level and unobstructed; otherwise a path
  // is needed. A place 10 metres off but 2 metres higher calls for a path.
  if (distance < NavigationStartDistance && std::abs(way.y) < 1 && IsWayFree(way, distance)) {
    Enter(State::Follow, Draws::Between(1, 2));
  } else if (DistanceTo(Leader()->GetOwnerPosition()) < FormationDistance) {
    SetRandomMoveState();  // a path to the leader would end where it begins
  } else {
    // Its own place may lie within a wall; the leader's never does.
    SetNavigationState(State::FollowNavigation,
                       {.goal = Leader()->GetOwnerPosition(), .endDistance = FormationDistance, .ignoreEnemy = true},
                       Draws::Between(2, 3));
  }
}

void Bot::UpdateFollowState(float deltaTime) {
  ReleaseAim();
  // The leader may be lost between frames, and the place below cannot be worked out without one.
  if (!Leader() || randomActionTimer < 0) return SelectState();
  if (IsJammed(deltaTime)) return SetRandomMoveState(SidestepSeconds);
  const Vec3 place = GetFormationPosition();
  // IsLeaderInBattle can add a bot leader's target to the list, so it stays ahead of the attack
  // test. The distance comes first, which keeps a bot that is far behind out of the fight.
  if (DistanceTo(place) < JoinFightDistance && IsLeaderInBattle() && IsTargetAttackable()) return SetBattleState();
  if (DistanceTo(place) < FormationDistance) return SetIdleState();
  MoveToPosition(place, DistanceTo(place) > DashDistance || Leader()->IsDashActionState() ? Pace::Dash : Pace::Walk);
}

}  // namespace Qel
