#include "battle/ai/bots/PlayerIntelligenceBotControlPlayer.h"

#include "battle/ai/Draws.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/stage/StageSettings.h"
#include "core/helpers/SceneHelpers.h"
#include "core/helpers/Vectors.h"

namespace Qel {

namespace {

using Bot = PlayerIntelligenceBotControlPlayer;

// A follower never stands straight behind its leader.
Vec3 DrawFormationOffset() {
  const float side = Draws::Sign();
  const float x = side * Draws::Between(1, 5);
  return {x, 0, -Draws::Between(2, 5)};
}

bool IsDying(const Ref<PlayerServer>& player) { return player && player->GetState() == PlayerStateId::Dying; }

bool IsSecondHalfOfRobbery(const StateBattleRule& rule) {
  return rule.TeamProgress() == TeamSurvivalProgress::PlayingRobberyPhase &&
         rule.GameTime() > BattleParams().teamBattle.robberyPhaseTime / 2;
}

}  // namespace

Bot::PlayerIntelligenceBotControlPlayer(PlayerServer& owner, const BotSettings& botData)
    : PlayerIntelligenceBotControl(owner, botData), formationOffset(DrawFormationOffset()), targets(owner, botData) {
  owner.onHurt.Add(this, [this](Ref<AimTarget> attacker, int32_t) { OnDamage(attacker); });
  owner.onHitDealt.Add(this, [this](AimTarget&) { lastSuccessfulAttackAt = localTimer; });
  SetIdleState();
}

// --- The frame ---

void Bot::UpdateInternal(float deltaTime) {
  localTimer += deltaTime;
  stateTimer -= deltaTime;
  if (MayFight()) targets.Update(deltaTime, Balance().detectRange);
  UpdateState(deltaTime);
  UpdateAim(deltaTime);
}

void Bot::UpdateState(float deltaTime) {
  switch (state) {
    case State::Idle:
      ReleaseKeys();
      if (stateTimer < 0) SelectState();
      return;
    case State::WatchDirection:
      ReleaseKeys();
      Key().targetRotationYaw = watchDirAngle;
      if (stateTimer < 0 || targets.Target()) SetIdleState();
      return;
    case State::RandomMove:
      ReleaseAim();
      Walk(moveDirection);
      if (stateTimer < 0 || IsJammed(deltaTime)) SetIdleState();
      return;
    case State::Follow: return UpdateFollowState(deltaTime);
    case State::RescueWait: return UpdateRescueWait();
    case State::TreasureUnlock: return UpdateTreasureUnlockState();
    case State::TreasureWait:
      ReleaseAim();
      targetTreasure ? MoveToPosition(targetTreasure->GetOwnerPosition(), false) : Stand();
      if (stateTimer < 0 && !SelectMoney()) SetIdleState();
      return;
    case State::Attacked:
      ReleaseKeys();
      if (!targets.IsOpponent(lastAttacker)) return SetIdleState();
      Key().targetRotationYaw = YawOf(lastAttacker->GetOwnerPosition() - Position());
      if (stateTimer < 0) ReactTo(lastAttacker);
      return;
    case State::Attack: return UpdateAttackState();
    case State::AttackDelay: return UpdateAttackDelayState();
    case State::AttackEvade: return UpdateAttackEvadeState();
    case State::GangAction: return UpdateGangActionState();
    default: return UpdateNavigationState(deltaTime);
  }
}

void Bot::Enter(State next, float seconds) {
  state = next;
  stateTimer = seconds;
  lastProgressPosition = Position();
  jammedTime = 0;
  Key().isInputGangAction = false;
}

// --- Choosing ---

void Bot::SetIdleState() { Enter(State::Idle, Draws::Between(botData.idleTimeMin, botData.idleTimeMax)); }

void Bot::SetRandomMoveState() {
  SetRandomMoveState(Draws::Between(botData.randomMoveTimerMin, botData.randomMoveTimerMax));
}

void Bot::SetRandomMoveState(float seconds) {
  Enter(State::RandomMove, seconds);
  moveDirection = GetRandomMoveDirection();
}

void Bot::SelectState() {
  const TeamSurvivalProgress progress = player.battle->rule->TeamProgress();
  if (progress != TeamSurvivalProgress::Invalid && progress < TeamSurvivalProgress::PlayingRobberyPhase) {
    return SetRandomMoveState();
  }
  if (SelectRescue()) return;
  ShareTeamTargets();
  if (IsTargetAttackable()) return SetAttackState();
  if (IsFarFromLeader()) return SetFollowState();
  MayFight() && targets.Target() ? SetChaseState() : SelectMoveState();
}

void Bot::SelectMoveState() {
  if (player.IsEnemy() ? SelectPost() : SelectMoney() || SelectTreasure() || SelectGoal()) return;
  Draws::Chance(botData.stateSafeMoveRate) ? SetSafeMoveState() : SetRandomMoveState();
}

// Where the team goes when there is no loot nearby. A follower keeps up with its leader.
bool Bot::SelectGoal() {
  if (Leader()) {
    constexpr float CloseEnough = 6;
    constexpr float StrollRate = 0.3f;
    if (DistanceTo(GetFormationPosition()) > CloseEnough) {
      SetFollowState();
    } else if (Draws::Chance(StrollRate)) {
      SetRandomMoveState(Draws::Between(0.4f, 0.8f));
    } else {
      watchDirAngle = Draws::Between(0, 360);
      Enter(State::WatchDirection, Draws::Between(0.5f, 1.2f));
    }
    return true;
  }

  const BattleServer& server = *player.battleServer;
  const bool hasBank = server.IsGreatTreasureChestExist();
  if (hasBank && Draws::Chance(botData.stateGoalRate)) {
    SetTreasureMoveState(State::GotoBank, *server.GetGreatTreasureChest());
    return true;
  }
  if (hasBank && !IsSecondHalfOfRobbery(*player.battle->rule)) return false;
  Ref<PlayerServer> prey = hasBank ? nullptr : server.GetRichestPlayer();
  if (!targets.IsOpponent(prey)) prey = targets.GetNearestEnemy();
  if (prey) SetHuntState(*prey);
  return bool(prey);
}

// An enemy stays in its area, and guards or patrols it.
bool Bot::SelectPost() {
  const EnemySpawnArea* area = player.enemySpawnArea.Get();
  if (!area) return false;
  if (area->actArea && !IsOBBInclude(*area->actArea, Position())) {
    SetNavigationState(State::Return, {.goal = area->actArea->Position(), .endDistance = 1});
  } else if (area->guardPosition && Draws::Chance(botData.guardPositionRate)) {
    SetNavigationState(State::Guard, {.goal = area->guardPosition->Position()});
  } else if (!area->patrolPosition.empty() && Draws::Chance(botData.guardPositionRate)) {
    const SceneObject& point = *area->patrolPosition[patrolPointIndex % area->patrolPosition.size()];
    SetNavigationState(State::Patrol, {.goal = point.Position(), .endDistance = 1});
  } else {
    return false;
  }
  return true;
}

void Bot::SetSafeMoveState() {
  const StageSettings* stage = player.battle->stageSettings.Get();
  const auto cover =
      stage ? stage->GetBestTacticalPosition(Position(), botData.retreatRadius) : StageSettings::invalidPosition;
  if (cover == StageSettings::invalidPosition) return SetRandomMoveState();
  watchDirAngle = cover.angle;
  SetNavigationState(State::SafeMove, {.goal = cover.position, .endDistance = 1},
                     Draws::Between(botData.randomMoveTimerMin, botData.randomMoveTimerMax));
}

void Bot::SetHuntState(const PlayerServer& prey) {
  SetNavigationState(State::Hunt, {.goal = prey.GetOwnerPosition(), .endDistance = 2}, Draws::Between(4, 7));
}

// --- The team ---

bool Bot::SelectRescue() {
  constexpr float RescueSafeTime = 10;
  constexpr float RescueSeconds = 2;
  const auto dying = std::ranges::find_if(teammates, IsDying);
  if (player.IsEnemy() || dying == teammates.end() || localTimer - lastAttackedAt <= RescueSafeTime) return false;
  rescueTarget = *dying;
  const Route way{.goal = rescueTarget->GetOwnerPosition(),
                  .endDistance = BattleParams().player.supplyRescueAreaRadius - 0.25f,
                  .ignoreEnemy = true};
  DistanceTo(way.goal) > way.endDistance ? SetNavigationState(State::Rescue, way)
                                         : Enter(State::RescueWait, RescueSeconds);
  return true;
}

void Bot::UpdateRescueWait() {
  ReleaseKeys();
  Key().boolLongTouch = true;
  if (stateTimer < 0 || !IsDying(rescueTarget)) SetIdleState();
}

// It joins the fights of its team mates.
void Bot::ShareTeamTargets() {
  constexpr float EarshotDistance = 20;
  for (const Ref<PlayerServer>& mate : teammates) {
    if (!mate || mate->IsKnockOut() || (mate->IsBot() && DistanceTo(mate->GetOwnerPosition()) > EarshotDistance))
      continue;
    const Ref<AimTarget> theirs = mate->LastAttackTarget();
    if (!theirs.As<TreasureChestServer>()) targets.Add(theirs);
  }
}

}  // namespace Qel
