/*
 * Chooses what a bot does next and runs its current state. Each frame advances the clocks, updates
 * the state, and then handles chains, aim and the steering of a gang skill. When the Idle timer
 * runs out, SelectState goes through the choices in order of urgency: rescue, rejoining the
 * leader, fighting, and then loot, goals or an enemy's post. The Select methods that return bool
 * enter a state themselves when they return true, and false passes the choice on.
 */
#include "battle/ai/bots/PlayerIntelligenceBotControlPlayer.h"

#include "battle/ai/Draws.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "core/helpers/SceneHelpers.h"
#include "core/helpers/Vectors.h"

namespace Qel {

namespace {

using Bot = PlayerIntelligenceBotControlPlayer;

// A follower never stands straight behind its leader.
Vec3 DrawFormationOffset() {
  // With a side of -1 and draws of 3 and 4 the place is (-3, 0, -4): three to the left of the
  // leader and four behind.
  const float side = Draws::Sign();
  const float x = side * Draws::Between(1, 5);
  return {x, 0, -Draws::Between(2, 5)};
}

bool IsSecondHalfOfRobbery(const StateBattleRule& rule) {
  return rule.TeamProgress() == TeamSurvivalProgress::PlayingRobberyPhase &&
         rule.GameTime() > BattleParams().teamBattle.robberyPhaseTime / 2;
}

}  // namespace

Bot::PlayerIntelligenceBotControlPlayer(PlayerServer& owner, const BotSettings& botData)
    : PlayerIntelligenceBotControl(owner, botData), formationOffset(DrawFormationOffset()), targets(owner, botData) {
  // Entering a state reads the owner's position and writes its keys, so the owner must have both
  // before its brain is built.
  SetIdleState();
}

// --- The frame ---

void Bot::UpdateInternal(float deltaTime) {
  // This clock stands still while the bot can't act, and so do the waiting times that are measured
  // on it.
  localTimer += deltaTime;
  randomActionTimer -= deltaTime;
  UpdateState(deltaTime);
  ContinueChain();
  UpdateAim();
  // Steering comes last because it replaces the movement keys that the state has just set.
  if (player.GetState() == PlayerStateId::GangSkill && targets.Target()) SteerTo(targets.Target()->GetOwnerPosition());
}

void Bot::UpdateState(float deltaTime) {
  switch (state) {
    case State::Idle:
      ReleaseKeys();
      // A state chosen here gets its first update in the next frame, so the keys stay released for
      // the rest of this one.
      if (randomActionTimer < 0) SelectState();
      return;
    case State::WatchDirection:
      ReleaseKeys();
      // Update clears the yaw in every frame, so it is set again each time.
      Key().targetRotationYaw = watchDirAngle;
      if (randomActionTimer < 0 || targets.Target()) SetIdleState();
      return;
    case State::RandomMove:
      ReleaseAim();
      Walk(randomMoveDirection);
      if (randomActionTimer < 0 || IsJammed(deltaTime)) SetIdleState();
      return;
    case State::Follow: return UpdateFollowState(deltaTime);
    case State::RescueWait: return UpdateRescueWait();
    case State::TreasureRotate: return UpdateTreasureRotateState();
    case State::TreasureUnlock: return UpdateTreasureUnlockState();
    case State::TreasureWait: return UpdateTreasureWaitState();
    case State::Battle: return UpdateBattle();
    case State::Attacked: return UpdateAttackedState();
    case State::Attack: return UpdateAttackState();
    case State::AttackDelay: return UpdateAttackDelayState();
    case State::AttackEvade: return UpdateAttackEvadeState();
    case State::GangAction: return UpdateGangActionState();
    // The states without a case of their own, such as SafeMove, Patrol, Chase and Hunt, walk along
    // a path. A new state that doesn't must get a case above.
    default: return UpdateNavigationState(deltaTime);
  }
}

// Every change of state made here restarts the jam check from the present spot and lets go of the
// gang action key, so nothing of that kind leaks from the state before.
void Bot::Enter(State next, float seconds) {
  state = next;
  randomActionTimer = seconds;
  naviLastPosition = Position();
  naviJammedTime = 0;
  Key().isInputGangAction = false;
}

// --- Choosing ---

void Bot::SetIdleState() { Enter(State::Idle, Draws::Between(botData.idleTimeMin, botData.idleTimeMax)); }

void Bot::SetRandomMoveState() {
  SetRandomMoveState(Draws::Between(botData.randomMoveTimerMin, botData.randomMoveTimerMax));
}

void Bot::SetRandomMoveState(float seconds) {
  Enter(State::RandomMove, seconds);
  // The direction is drawn once and kept until the state ends.
  randomMoveDirection = GetRandomMoveDirection();
}

void Bot::SetWatchDirection(float dirAngle) {
  watchDirAngle = dirAngle;
  // A look around takes a quarter of a random move: limits of 4 and 8 give 1 to 2 seconds.
  Enter(State::WatchDirection, Draws::Between(botData.randomMoveTimerMin, botData.randomMoveTimerMax) / 4);
}

void Bot::SelectState() {
  const TeamSurvivalProgress progress = player.battle->rule->TeamProgress();
  // Before the robbery phase a bot only wanders. Invalid is tested apart so that it leads on to
  // the full choice.
  if (progress != TeamSurvivalProgress::Invalid && progress < TeamSurvivalProgress::PlayingRobberyPhase) {
    return SetRandomMoveState();
  }
  if (SelectRescue()) return;
  // Here the distance counts from the bot's own place in the formation, in SelectMoveState from
  // the leader itself.
  if (IsFarFromLeader(formationOffset)) return SetFollowState();
  UpdateTarget();
  MayFight() && targets.Target() ? SetBattleState() : SelectMoveState();
}

void Bot::SelectMoveState() {
  if (!player.IsEnemy() && IsFarFromLeader()) return SetFollowState();
  // The conditional binds more loosely than the ||, so an enemy tries only its post, and others
  // try loot before a goal.
  if (player.IsEnemy() ? SelectPost() : SelectLoot() || SelectGoal()) return;
  Draws::Chance(botData.stateSafeMoveRate) ? SetSafeMoveState() : SetRandomMoveState();
}

// Once the great chest is broken, the gold is with the players.
bool Bot::SelectLoot() {
  if (!player.battleServer->IsGreatTreasureChestExist()) return false;
  // A lost roll skips the search for gold, but a chest is still tried.
  return (Draws::Chance(botData.stateGatherMoneyRate) && TryGatherMoney(botData.gatherMoneyDistance)) ||
         SelectTreasure();
}

// In the second half, a bot that has an opponent fights on. Otherwise it goes for the great chest, and later for the
// richest player.
bool Bot::SelectGoal() {
  const BattleServer& server = *player.battleServer;
  const Ref<PlayerServer> nearest = targets.GetNearestEnemy();
  if (IsSecondHalfOfRobbery(*player.battle->rule) && targets.IsProperTarget(targets.Target()) && nearest) {
    // The nearest opponent replaces the old target before the fight is entered. If it is no proper
    // target or the bot may not fight, the bot walks after it instead.
    targets.SetTarget(nearest);
    targets.IsProperTarget(nearest) && MayFight() ? SetBattleState() : SetHuntState(*nearest);
    return true;
  }
  if (server.IsGreatTreasureChestExist()) {
    if (!Draws::Chance(botData.stateGoalRate)) return false;
    SetTreasureMoveState(State::GotoBank, *server.GetGreatTreasureChest());
    return true;
  }
  const Ref<PlayerServer> richest = server.GetRichestPlayer();
  if (!targets.IsOpponent(richest)) return false;
  SetHuntState(*richest);
  return true;
}

// An enemy stays in its area, and guards or patrols it.
bool Bot::SelectPost() {
  const EnemySpawnArea* area = player.enemySpawnArea.Get();
  if (!area) return false;
  // Returning to the area comes before any duty. Guard and patrol roll separately with the same
  // rate: at 0.5, an area with both gives guard in half of the cases, patrol in a quarter, and no
  // post in the rest.
  if (area->actArea && !IsOBBInclude(*area->actArea, Position())) {
    SetNavigationState(State::Return, {.goal = area->actArea->Position(), .endDistance = 0.1f});
  } else if (area->guardPosition && Draws::Chance(botData.guardPositionRate)) {
    SetNavigationState(State::Guard, {.goal = area->guardPosition->Position()});
  } else if (!area->patrolPosition.empty() && Draws::Chance(botData.guardPositionRate)) {
    // The index wraps around: with 3 points, index 5 means point 2. The test for an empty list
    // above also prevents a division by zero.
    const SceneObject& point = *area->patrolPosition[curPatrolPointIndex % area->patrolPosition.size()];
    SetNavigationState(State::Patrol, {.goal = point.Position(), .endDistance = 0});
  } else {
    return false;
  }
  return true;
}

void Bot::SetSafeMoveState() {
  const auto cover = FindCover();
  if (!cover) return SetIdleState();
  // The angle goes into the field that WatchDirection turns to.
  watchDirAngle = cover->angle;
  SetNavigationState(State::SafeMove, {.goal = cover->position, .endDistance = 1},
                     Draws::Between(botData.randomMoveTimerMin, botData.randomMoveTimerMax));
}

void Bot::SetHuntState(PlayerServer& next) {
  prey = &next;
  // The bot stops well within its reach: a weapon range of 20 and a chase limit of 12 end the walk
  // at 9. The goal is where the prey stands now, and doesn't move with it.
  const float reach = std::min(GetWeaponRange(), botData.chaseDistanceMax);
  SetNavigationState(State::Hunt, {.goal = next.GetOwnerPosition(), .endDistance = 0.75f * reach},
                     Draws::Between(10, 15));
}

}  // namespace Qel
