/*
 * A timed state machine that steers a server's drone. UpdateIntelligence runs the present
 * behaviour, which turns, moves and fires through the owner, and Enter gives each new behaviour a
 * fresh timer. When idling runs out, LookAround seeks a target first, and SetMove chooses a trip
 * if there is none. A burst is followed by a delay, after which it looks around again. Hits come
 * in through OnDamage, which may change the target, call a team mate or break off a burst to
 * dodge.
 */
#include "battle/drones/DroneIntelligence.h"

#include "battle/ai/Draws.h"
#include "battle/attack/ShotRay.h"
#include "battle/drones/DroneServer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/weapons/AutomaticFirearm.h"
#include "core/helpers/SceneHelpers.h"
#include "core/helpers/Vectors.h"
#include "engine/physics/Physics.h"

namespace Qel {

namespace {

// Used twice: beyond this distance it starts to follow its leader, and within it the trip ends.
constexpr float EscortDistance = 5;
constexpr float GuardDistance = 5;

Vec3 GuardPositionOf(const EnemySpawnArea& area) {
  return (area.guardPosition ? area.guardPosition : area.object)->Position();
}

}  // namespace

// The owner's battleServer, botData and enemySpawnArea must be set by now. Without an area it has
// neither leader nor team mates.
DroneIntelligence::DroneIntelligence(DroneServer& owner) : owner(owner), botData(*owner.botData) {
  constexpr float LeaderSearchDistance = 10;
  constexpr size_t MaxTeammates = 4;
  SetIdle();
  const Ref<EnemySpawnArea> area = owner.enemySpawnArea;
  if (!area) return;

  const std::vector<Ref<PlayerServer>>& players = owner.battleServer->players;
  // Takes the first match in the server's order, not the nearest: a bot with the same area, or one
  // with another area that stands within 10.
  const auto found = std::ranges::find_if(players, [&](const Ref<PlayerServer>& player) {
    return player->IsBot() && player->enemySpawnArea &&
           (player->enemySpawnArea == area || DistanceTo(player->GetOwnerPosition()) < LeaderSearchDistance);
  });
  if (found != players.end()) leader = *found;
  for (const Ref<DroneServer>& other : owner.battleServer->drones) {
    if (other != &owner && other->enemySpawnArea == area && teammates.size() < MaxTeammates) teammates.push_back(other);
  }
}

void DroneIntelligence::Reset() {
  // Leader, team mates, patrol point and what is left of the attack interval are kept.
  target = nullptr;
  SetIdle();
}

void DroneIntelligence::UpdateIntelligence(float deltaTime) {
  randomActionTimer -= deltaTime;
  switch (state) {
    case State::Idle:
    case State::AttackDelay:
      // LookAround enters the attack itself. When it finds nobody the state is still the one that
      // ran out, so idling leads to a move, and the delay after a burst leads to idling.
      if (randomActionTimer < 0 && !LookAround()) state == State::Idle ? SetMove() : SetIdle();
      return;
    case State::RandomMove: return Travel(0, deltaTime);
    // The leader can be gone by now, and Goal would dereference it.
    case State::Follow: return leader ? Travel(EscortDistance, deltaTime) : SetIdle();
    case State::Return: return Travel(2, deltaTime);
    case State::Guard: return Travel(GuardDistance, deltaTime);
    case State::Patrol: return UpdatePatrol(deltaTime);
    case State::Attack: return UpdateAttack(deltaTime);
    case State::Avoid: return UpdateAvoid(deltaTime);
  }
}

// --- Entering a behaviour ---

void DroneIntelligence::Enter(State next, float minSeconds, float maxSeconds) {
  state = next;
  // Equal bounds give a fixed time. Clearing the jam time gives each behaviour its full patience.
  randomActionTimer = Draws::Between(minSeconds, maxSeconds);
  jammedTime = 0;
}

void DroneIntelligence::SetIdle() { Enter(State::Idle, botData.idleTimeMin, botData.idleTimeMax); }

void DroneIntelligence::SetRandomMove() {
  Enter(State::RandomMove, botData.randomMoveTimerMin, botData.randomMoveTimerMax);
  moveDirection = FromEuler({0, Draws::Between(0, 360), 0}) * Axis::Forward;
}

void DroneIntelligence::SetTravel(State next, float minSeconds, float maxSeconds) {
  // The state has to change before the path is sought, since Goal depends on it.
  Enter(next, minSeconds, maxSeconds);
  navi.FindPath(owner.GetOwnerPosition(), Goal());
}

Vec3 DroneIntelligence::Goal() const {
  // SetMove has checked the area, the act area and the patrol points before it enters the states
  // that use them.
  switch (state) {
    case State::Follow: return leader->GetOwnerPosition();
    case State::Return: return owner.enemySpawnArea->actArea->Position();
    case State::Guard: return GuardPositionOf(*owner.enemySpawnArea);
    case State::Patrol: return owner.enemySpawnArea->patrolPosition[curPatrolPointIndex]->Position();
    // A random move has its goal always one step ahead, so it ends by time or by a jam, never by
    // arrival.
    default: return owner.GetOwnerPosition() + moveDirection;
  }
}

// Choices in order of weight: catch up with the leader, get back into the act area, guard or
// patrol, and last wander one time in five or idle again. A trip ends when its time is up, so a
// far goal may take several, with a look around between them.
void DroneIntelligence::SetMove() {
  constexpr float WanderRate = 0.2f;
  const EnemySpawnArea* area = owner.enemySpawnArea.Get();
  if (leader && !leader->IsKnockOut() && DistanceTo(leader->GetOwnerPosition()) > EscortDistance) {
    SetTravel(State::Follow, 5, 7);
  } else if (area && area->actArea && !IsOBBInclude(*area->actArea, owner.GetOwnerPosition())) {
    SetTravel(State::Return, 3, 4);
  } else if (area && Draws::Chance(botData.guardPositionRate)) {
    // A patrol needs two points to go between; with fewer it guards.
    area->patrolPosition.size() >= 2 ? SetTravel(State::Patrol, 3, 5) : SetTravel(State::Guard, 3, 4);
  } else {
    Draws::Chance(WanderRate) ? SetRandomMove() : SetIdle();
  }
}

void DroneIntelligence::SetAttack() {
  // The target may have become invalid or invisible since it was chosen.
  if (!target || !IsOpponent(*target)) return SetIdle();
  Enter(State::Attack, botData.attackTimeSpan, botData.attackTimeSpan);
  const Vec3& spread =
      target->IsBot() ? botData.targetPositionRandomOffset_Bot : botData.targetPositionRandomOffset_Player;
  // The offset is drawn once, so the whole burst goes to one point even if the target runs on.
  targetPosition =
      target->GetAimTargetPosition() + botData.DrawAimOffset(spread, DistanceTo(target->GetOwnerPosition()));
}

void DroneIntelligence::SetAvoid(const PlayerServer& attacker) {
  Enter(State::Avoid, botData.randomAvoidTimeMin, botData.randomAvoidTimeMax);
  targetPosition = attacker.GetOwnerPosition();
  // The cross product points sideways, and the sign picks the side. An attacker 5 away along z
  // gives (5, 0, 0) or (-5, 0, 0). It is set once, so the dodge is a straight line and not a
  // circle.
  moveDirection = glm::cross(Axis::Up, targetPosition - owner.GetOwnerPosition()) * Draws::Sign();
}

bool DroneIntelligence::LookAround() {
  // SearchEnemy runs before the exchange and so still sees the old target, which it prefers. The
  // alert shows only when there was none before; a target taken on through a hit brings no alert.
  const bool hadTarget = bool(std::exchange(target, SearchEnemy()));
  if (!target) return false;
  if (!hadTarget) owner.ShowAlert();
  SetAttack();
  return true;
}

// --- The behaviours ---

void DroneIntelligence::UpdatePatrol(float deltaTime) {
  constexpr float PointRadius = 1.5f;  // it can't turn sharply enough to hit a small box
  const std::vector<Ref<SceneObject>>& points = owner.enemySpawnArea->patrolPosition;
  const SceneObject& point = *points[curPatrolPointIndex];
  if (IsOBBInclude(point, owner.GetOwnerPosition()) || DistanceTo(point.Position()) < PointRadius) {
    // The index wraps round and outlasts the behaviour, so a later patrol resumes at the same
    // point. The old path leads to the point just reached, hence the new search.
    curPatrolPointIndex = (curPatrolPointIndex + 1) % points.size();
    navi.FindPath(owner.GetOwnerPosition(), Goal());
  }
  Travel(0, deltaTime);
}

void DroneIntelligence::UpdateAttack(float deltaTime) {
  UpdateDirection(targetPosition, deltaTime);
  // This runs down only during a burst, and the rest carries over to the next one.
  attackInterval -= deltaTime;
  // The distance is to the live target, but the drone moves towards the stored aim.
  if (target && DistanceTo(target->GetOwnerPosition()) > owner.weaponData->range)
    owner.MoveTo(targetPosition - owner.GetOwnerPosition());
  // A shot that is due waits until the drone has turned far enough towards the aim.
  if (attackInterval <= 0 && GetAngleToTarget(targetPosition) <= owner.actionSettings->attackAngle) {
    attackInterval = owner.weaponData->attackInterval;
    owner.CreateBullet(targetPosition);
  }
  if (randomActionTimer < 0) Enter(State::AttackDelay, botData.attackDelayTime, botData.attackDelayTime);
}

void DroneIntelligence::UpdateAvoid(float deltaTime) {
  UpdateDirection(targetPosition, deltaTime);
  owner.MoveTo(moveDirection);
  // Resumes the attack with a newly drawn aim, or idles if the target no longer qualifies.
  if (randomActionTimer <= 0) SetAttack();
}

void DroneIntelligence::Travel(float endDistance, float deltaTime) {
  constexpr float LeastProgress = 0.3f;
  constexpr float Patience = 1;
  const Vec3 goal = Goal();
  // A random move ignores the navigator, whose path belongs to an earlier trip.
  const bool hasPath =
      state != State::RandomMove && navi.Update(owner.GetOwnerPosition()) == PlayerNavigator::Status::Walking;
  UpdateDirection(hasPath ? navi.GetWaypoint() : goal, deltaTime);
  owner.MoveTo((hasPath ? navi.GetWaypoint() : goal) - owner.GetOwnerPosition());
  // It counts as jammed while it stays within 0.3 of a marked position. At a speed of 0.2 it would
  // need 1.5 s to get out, so the patience of 1 s runs out first.
  if (DistanceTo(jammedPosition) < LeastProgress) {
    jammedTime += deltaTime;
  } else {
    jammedPosition = owner.GetOwnerPosition();
    jammedTime = 0;
  }
  if (randomActionTimer < 0 || DistanceTo(goal) < endDistance) return SetIdle();
  // A jammed trip tries a random direction to get free; if that jams too, it idles.
  if (jammedTime > Patience) state == State::RandomMove ? SetIdle() : SetRandomMove();
}

void DroneIntelligence::UpdateDirection(const Vec3& point, float deltaTime) {
  owner.Rotate(YawOf(point - owner.GetOwnerPosition()), deltaTime);
}

// --- Targets ---

void DroneIntelligence::OnDamage(PlayerServer& attacker) {
  if (!IsOpponent(attacker)) return;
  // It reacts itself before it asks for help. Only a burst or the delay after it can turn into a
  // dodge.
  RequestedHelp(attacker);
  RequestHelp(attacker);
  if ((state == State::Attack || state == State::AttackDelay) && Draws::Chance(botData.avoidRate)) SetAvoid(attacker);
}

// It asks one team mate who has nothing to do.
void DroneIntelligence::RequestHelp(PlayerServer& attacker) {
  const auto helper = std::ranges::find_if(teammates, [](const Ref<DroneServer>& mate) {
    return mate && !mate->IsBroken() && mate->bot && !mate->bot->target;
  });
  if (helper != teammates.end()) (*helper)->bot->RequestedHelp(attacker);
}

void DroneIntelligence::RequestedHelp(PlayerServer& attacker) {
  // Without a target it takes the attacker for certain, otherwise by chance. The behaviour doesn't
  // change here: the attack follows when idling next runs out.
  if (!target || Draws::Chance(botData.changeTargetRate)) target = &attacker;
}

// It notices a player all around within half its search radius, and ahead within twice the radius.
Ref<PlayerServer> DroneIntelligence::SearchEnemy() const {
  constexpr Vec3 EyeOffset{0, 1.5f, 0};
  const float radius = botData.enemySearchRadius;
  // A target it already has is kept without a test of view or cover, as long as it is within twice
  // the radius.
  if (target && IsOpponent(*target) && DistanceTo(target->GetOwnerPosition()) < 2 * radius) return target;
  for (const Ref<PlayerServer>& player : owner.battleServer->players) {
    const float distance = DistanceTo(player->GetOwnerPosition());
    // With a radius of 10, a player is noticed within 5 on any side, and within 20 in the front
    // half. The first visible one in the server's order is taken.
    const bool isInView =
        distance < radius / 2 || (distance < 2 * radius && GetAngleToTarget(player->GetOwnerPosition()) < 90);
    if (!isInView || !IsOpponent(*player)) continue;
    if (!Physics::Linecast(owner.GetOwnerPosition() + EyeOffset, player->HeadPosition(), {GroundLayers, *owner.object}))
      return player;
  }
  return nullptr;
}

bool DroneIntelligence::IsOpponent(const PlayerServer& player) const {
  return player.IsValidAimTarget() && player.teamId != owner.teamId && !player.flag.isInvisible.Value();
}

float DroneIntelligence::DistanceTo(const Vec3& point) const { return glm::distance(owner.GetOwnerPosition(), point); }

float DroneIntelligence::GetAngleToTarget(const Vec3& point) const {
  // Flattened to the ground, so a difference in height doesn't count as an angle.
  return Angle(ProjectOnPlane(point - owner.GetOwnerPosition(), Axis::Up), owner.object->Forward());
}

}  // namespace Qel
