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
    : PlayerIntelligenceBotControl(owner, botData),
      formationOffset(DrawFormationOffset()),
      hazards(owner),
      targets(owner, botData) {
  SetIdleState();
}

// --- The frame ---

void Bot::UpdateInternal(float deltaTime) {
  localTimer += deltaTime;
  randomActionTimer -= deltaTime;
  if (MayFight()) targets.Update(deltaTime, player.Balance().detectRange);
  const Ref<TreasureChestServer> jackpot = FindJackpot();
  if (jackpot && IsCalledTo(*jackpot)) SetTreasureMoveState(State::GotoBank, *jackpot);
  if (localTimer >= nextCallAt) AnswerCallToHunt();
  UpdateState(deltaTime);
  ContinueChain();
  UpdateAim(deltaTime);
  if (player.GetState() == PlayerStateId::GangSkill && targets.Target()) SteerTo(targets.Target()->GetOwnerPosition());
  if (IsUsersMate()) KeepOutOfHazards(deltaTime);
}

void Bot::UpdateState(float deltaTime) {
  switch (state) {
    case State::Idle:
      ReleaseKeys();
      if (randomActionTimer < 0) SelectState();
      return;
    case State::WatchDirection:
      ReleaseKeys();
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
    default: return UpdateNavigationState(deltaTime);
  }
}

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
  randomMoveDirection = GetRandomMoveDirection();
}

void Bot::SetWatchDirection(float dirAngle) {
  watchDirAngle = dirAngle;
  Enter(State::WatchDirection, Draws::Between(botData.randomMoveTimerMin, botData.randomMoveTimerMax) / 4);
}

void Bot::SelectState() {
  const TeamSurvivalProgress progress = player.battle->rule->TeamProgress();
  if (progress != TeamSurvivalProgress::Invalid && progress < TeamSurvivalProgress::PlayingRobberyPhase) {
    return SetRandomMoveState();
  }
  if (SelectRescue()) return;
  if (IsFarFromLeader()) return SetFollowState();
  UpdateTarget();
  MayFight() && targets.Target() ? SetBattleState() : SelectMoveState();
}

void Bot::SelectMoveState() {
  if (player.IsEnemy() ? SelectPost() : SelectLoot() || SelectGoal()) return;
  Draws::Chance(botData.stateSafeMoveRate) ? SetSafeMoveState() : SetRandomMoveState();
}

// Once the great chest is broken, the gold is with the players.
bool Bot::IsTimeToHunt() const {
  return !player.battleServer->IsGreatTreasureChestExist() || IsSecondHalfOfRobbery(*player.battle->rule);
}

// In the time of the hunt, a bot takes only what lies at its feet. A user's mates still break the chests near their
// user.
bool Bot::SelectLoot() {
  const Ref<TreasureChestServer> bank = player.battleServer->GetGreatTreasureChest();
  const bool isEarly = !bank || !IsTimeToHunt();
  if (Draws::Chance(botData.stateGatherMoneyRate) &&
      TryGatherMoney(isEarly || FindJackpot() ? botData.gatherMoneyDistance : botData.lateGatherMoneyDistance)) {
    return true;
  }
  if (IsUsersMate() && Leader()) return SelectTreasure();
  if (!bank || bank->IsUnlocked() || Leader() || !WantsGreatChest()) return isEarly && SelectTreasure();
  SetTreasureMoveState(State::GotoBank, *bank);
  return true;
}

// Where the team goes when there is no loot nearby.
bool Bot::SelectGoal() {
  if (Leader()) {
    StayWithLeader();
    return true;
  }
  const Ref<PlayerServer> nearest = targets.GetNearestEnemy();
  if (IsSecondHalfOfRobbery(*player.battle->rule) && targets.Target() && nearest) {
    targets.SetTarget(nearest);
    targets.IsProperTarget(nearest) && MayFight() ? SetBattleState() : SetHuntState(*nearest);
    return true;
  }
  if (!IsTimeToHunt()) return false;
  const Ref<PlayerServer> next = FindPrey();
  if (next) SetHuntState(*next);
  return bool(next);
}

// A user in the neighbourhood who sits the match out comes first. Otherwise it is who holds the most gold for the way
// to them and for those who want it too. Half of the hunts, and all at the end, are for gold at any distance: so
// keeping away from everybody protects nobody, and the survivors gather around the richest. A hunt goes on until the
// bot has reached its prey or met somebody else.
Ref<PlayerServer> Bot::FindPrey() const {
  constexpr float Neighbourhood = 150, ShortWay = 30, FinalSeconds = 45, FarHuntRate = 0.5f;
  const float secondsLeft = BattleParams().teamBattle.robberyPhaseTime - player.battle->rule->GameTime();
  const bool isAnyWayShort = secondsLeft < FinalSeconds || Draws::Chance(FarHuntRate);
  Ref<PlayerServer> best;
  float highestWorth = -1;
  for (const Ref<PlayerServer>& other : player.battleServer->players) {
    if (other->IsEnemy() || !targets.IsOpponent(other)) continue;
    const float distance = DistanceTo(other->GetOwnerPosition());
    if (SitsOut(*other) && distance < Neighbourhood) return other;
    const int32_t rivals = CountPursuers(*other);
    if (!other->IsBot() && rivals > 0) continue;  // nobody sets out for a user who has company
    if (IsHunting(*other)) return other;
    const float way = isAnyWayShort ? 1 : distance + ShortWay;
    const float worth = float(other->status.gold.Value()) / way / float(1 + rivals);
    if (worth <= highestWorth) continue;
    best = other;
    highestWorth = worth;
  }
  return best;
}

void Bot::AnswerCallToHunt() {
  constexpr float PeacefulSeconds = 40;
  constexpr int32_t ManyTeams = 8;  // then the great chest can spare one
  nextCallAt = localTimer + 1;
  const bool isTime = IsTimeToHunt() || (player.battle->rule->GameTime() > PeacefulSeconds &&
                                         player.battleServer->GetLivingTeamNum() >= ManyTeams);
  if (!isTime || !IsReadyToHunt()) return;
  const std::vector<Ref<PlayerServer>>& players = player.battleServer->players;
  const auto rich = std::ranges::find_if(players, [this](const auto& other) { return IsCalledTo(*other); });
  if (rich != players.end()) SetHuntState(**rich);
}

bool Bot::IsReadyToHunt() const {
  const bool isRescuing = state == State::Rescue || state == State::RescueWait;
  return IsLeader() && !player.IsEnemy() && MayFight() && !isRescuing && !IsAfterGreatChest() &&
         player.GetOwnerHPRate() >= botData.retreatHpRate;
}

bool Bot::IsCalledTo(PlayerServer& rich) const {
  constexpr float Company = 25;
  if (!BotTargets::IsAhead(rich) || !targets.IsOpponent(&rich)) return false;
  const ptrdiff_t mostTeams = IsSecondHalfOfRobbery(*player.battle->rule) ? 2 : 1;
  const Vec3 place = rich.GetOwnerPosition();
  const float ownWay = DistanceTo(place);
  ptrdiff_t nearerTeams = 0;
  for (const Ref<PlayerServer>& other : player.battleServer->players) {
    const bool isRival =
        !other->IsEnemy() && !other->IsKnockOut() && other->takeOffTime >= 0 && other->teamId != rich.teamId;
    const float way = glm::distance(other->GetOwnerPosition(), place);
    if (!isRival || way >= ownWay) continue;
    if (way < Company) return false;
    const Bot* brain = BrainOf(*other);
    nearerTeams += brain && brain->IsReadyToHunt();
  }
  return ownWay >= Company && nearerTeams < mostTeams;
}

// The other bots that fight that player, or are on their way to them.
int32_t Bot::CountPursuers(const PlayerServer& hunted) const {
  return int32_t(std::ranges::count_if(player.battleServer->players, [&](const Ref<PlayerServer>& other) {
    const Bot* brain = other == &player || other->IsKnockOut() ? nullptr : BrainOf(*other);
    return brain && (other->attackTarget == &hunted || brain->IsHunting(hunted));
  }));
}

bool Bot::WantsGreatChest() const {
  const Ref<PlayerServer> followed = Leader();
  if (followed && !followed->IsBot()) return true;
  if (followed && followed->attackTarget && followed->attackTarget == player.battleServer->GetGreatTreasureChest())
    return true;
  return Draws::Chance(botData.stateGoalRate * botData.goalCurve.Evaluate(player.battle->rule->GameTime()));
}

// While its user gathers gold, it stands still and looks out for the nearest opponent.
void Bot::StayWithLeader() {
  constexpr float CloseEnough = 4;
  const Ref<PlayerServer> rival = IsGuardingGold() ? targets.GetNearestEnemy() : nullptr;
  if (rival) return SetWatchDirection(YawOf(rival->GetOwnerPosition() - Position()));
  DistanceTo(GetFormationPosition()) > CloseEnough ? SetFollowState() : Loiter();
}

void Bot::Loiter() {
  constexpr float StrollRate = 0.3f;
  if (Draws::Chance(StrollRate)) {
    SetRandomMoveState(Draws::Between(0.4f, 0.8f));
  } else {
    SetWatchDirection(Draws::Between(0, 360));
  }
}

// An enemy stays in its area, and guards or patrols it.
bool Bot::SelectPost() {
  const EnemySpawnArea* area = player.enemySpawnArea.Get();
  if (!area) return false;
  if (area->actArea && !IsOBBInclude(*area->actArea, Position())) {
    SetNavigationState(State::Return, {.goal = area->actArea->Position(), .endDistance = 0.1f});
  } else if (area->guardPosition && Draws::Chance(botData.guardPositionRate)) {
    SetNavigationState(State::Guard, {.goal = area->guardPosition->Position()});
  } else if (!area->patrolPosition.empty() && Draws::Chance(botData.guardPositionRate)) {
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
  watchDirAngle = cover->angle;
  SetNavigationState(State::SafeMove, {.goal = cover->position, .endDistance = 1},
                     Draws::Between(botData.randomMoveTimerMin, botData.randomMoveTimerMax));
}

void Bot::SetHuntState(PlayerServer& next) {
  constexpr float LongWay = 40;  // on which it takes up no other fight
  prey = &next;
  const float reach = std::min(GetWeaponRange(), botData.chaseDistanceMax);
  const bool isInHurry = BotTargets::IsAhead(next) && DistanceTo(next.GetOwnerPosition()) > LongWay;
  SetNavigationState(State::Hunt,
                     {.goal = next.GetOwnerPosition(), .endDistance = 0.75f * reach, .ignoreEnemy = isInHurry},
                     Draws::Between(3, 5));
}

}  // namespace Qel
