// What a bot does whose driver has no plan of its own: it walks at random, and fires a burst at whom it sees.

#include "battle/ai/Draws.h"
#include "battle/ai/bots/PlayerIntelligenceBotControl.h"
#include "battle/attack/ShotRay.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "engine/physics/Physics.h"

namespace Qel {

// Runs a cycle: a walk, then shots with a pause after each, then the next walk. The first call
// sets up the first walk before the timer is used.
void PlayerIntelligenceBotControl::UpdateInternal(float deltaTime) {
  if (!std::exchange(isBotInited, true)) UpdateBotInit();
  randomActionTimer -= deltaTime;
  switch (walkerState) {
    case WalkerState::Walk: return UpdateBotRandomMoveDirection();
    case WalkerState::Attack: return UpdateBotRandomAttack();
    case WalkerState::AttackAfter: return UpdateBotRandomAttackAfter();
  }
}

// Also the way back to walking after a burst, or when nobody was seen; each time with a new
// duration and direction.
void PlayerIntelligenceBotControl::UpdateBotInit() {
  walkerState = WalkerState::Walk;
  randomActionTimer = Draws::Between(botData.randomMoveTimerMin, botData.randomMoveTimerMax);
  randomMoveDirection = Normalized(Vec3{Draws::Between(-1, 1), 0, Draws::Between(-1, 1)});
}

void PlayerIntelligenceBotControl::UpdateBotRandomMoveDirection() {
  ReleaseAim();
  Walk(randomMoveDirection);
  if (randomActionTimer > 0) return;
  // The bot looks around only at the end of a walk, so the line casts don't run every frame.
  const Ref<PlayerServer> enemy = FindVisibleEnemy();
  player.attackTarget = enemy;
  if (!enemy) return UpdateBotInit();

  walkerState = WalkerState::Attack;
  randomActionTimer = botData.attackTimeSpan;
  randomActionCount = Random::Shared().Range(botData.randomAttackCountMin, botData.randomAttackCountMax);
  // Drawn once for the whole burst. The bot keeps aiming at this spot even if the enemy moves
  // away.
  targetPosition = enemy->GetAimTargetPosition() + Draws::Within(botData.targetPositionRandomOffset_Bot);
}

void PlayerIntelligenceBotControl::UpdateBotRandomAttack() {
  constexpr float PressSeconds = 0.2f;  // a gun takes a moment to fire
  // The timer runs on below zero. With an attackTimeSpan of 1 the bot aims for a second, pulls the
  // trigger from 0 to -0.2, and then lets go.
  const bool fires = randomActionTimer <= 0;
  Stand();
  AimAt(targetPosition);
  HoldAim(fires ? Trigger::Pulled : Trigger::Released);
  if (randomActionTimer > -PressSeconds) return;
  walkerState = WalkerState::AttackAfter;
  randomActionTimer = botData.attackDelayTime;
}

void PlayerIntelligenceBotControl::UpdateBotRandomAttackAfter() {
  AimAt(targetPosition);
  HoldAim(Trigger::Released);
  if (randomActionTimer > 0) return;
  // Counted after the shot: a count of 3 gives three shots, and a count of 0 or 1 still gives one.
  if (--randomActionCount <= 0) return UpdateBotInit();
  walkerState = WalkerState::Attack;
  randomActionTimer = botData.attackTimeSpan;
}

// The last of them in the server's list.
Ref<PlayerServer> PlayerIntelligenceBotControl::FindVisibleEnemy() const {
  Ref<PlayerServer> found;
  for (const Ref<PlayerServer>& other : player.battleServer->players) {
    if (other->IsKnockOut() || other->teamId == player.teamId) continue;
    if (DistanceTo(other->GetOwnerPosition()) >= botData.enemySearchRadius) continue;
    // A hit means that ground lies between the two heads. This is the costliest test, so it comes
    // last.
    if (!Physics::Linecast(player.HeadPosition(), other->HeadPosition(), {GroundLayers, *player.object})) found = other;
  }
  return found;
}

}  // namespace Qel
