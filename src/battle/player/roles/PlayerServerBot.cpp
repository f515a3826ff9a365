// A server's player that the computer plays: a bot or an enemy.

#include "battle/ai/bots/PlayerIntelligenceBotControlPlayer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"

namespace Qel {

// The flag follows every call, but the brain is made once and then kept, so a later call with
// other botData changes nothing about it. Turning a bot off leaves its brain in place for the next
// time.
void PlayerServer::SetBot(bool isBot, BotOptions options) {
  flag.isBot.SetValue(isBot);
  if (!isBot) return;
  if (!intelligenceBotControl) {
    const EnemySettings& settings = EnemySettings::Current();
    // Given data wins, then the enemy's kind, then the gang. The second choice reads enemyType,
    // hence SetEnemy has to come first; the last needs characterCustomData to be filled, as
    // value() throws on an empty one.
    const BotSettings& botData = options.botData ? *options.botData
                                 : IsEnemy()     ? settings.GetBot(settings.GetEnemyById(enemyType).botTypeIndex)
                                             : settings.GetBotOfGang(userData.characterCustomData.value().characterId);
    intelligenceBotControl = MakeOwn<PlayerIntelligenceBotControlPlayer>(*this, botData);
    // What a user held when they left is let go. The numbers of the requests must stay.
    localTempKey = {.gangActionRequestId = localTempKey.gangActionRequestId,
                    .gangActionInputId = localTempKey.gangActionInputId,
                    .gangSkillRequestId = localTempKey.gangSkillRequestId};
  }
  // Comes after the brain is made, because level and rates are read from its BotData.
  UpdateComputerStats();
  if (options.postInit && battle->rule->CanPostInitBot()) InitBot();
}

void PlayerServer::InitBot() {
  if (intelligenceBotControl) intelligenceBotControl->PostInit();
}

void PlayerServer::SetEnemy(int32_t enemyTypeIndex, Ref<EnemySpawnArea> area, float respawnTime) {
  enemyType = enemyTypeIndex;
  actionSettings = EnemySettings::Current().GetEnemyById(enemyType).PlayerActionSettings();
  enemySpawnArea = area;
  States().dead.respawnTime = respawnTime;
  battleServer->UpdateTeamCounts();
}

EnemyBalanceSetting::Rates PlayerServer::Balance() const {
  const EnemyBalanceSetting* band = battleServer->enemyBalanceSetting;
  return !band ? EnemyBalanceSetting::Rates{} : IsEnemy() ? band->enemy : band->bot;
}

// Robbery is cut to a whole number, so a goldDrop of 1.9 counts as 1 and 0.9 as 0. Levels below 1
// are rated as level 1.
PlayerServer::ComputerRates PlayerServer::GetComputerRates() const {
  const EnemyBalanceSetting::Rates balance = Balance();
  const float byLevel = IsEnemy() && intelligenceBotControl
                            ? intelligenceBotControl->BotData().ParameterRate(std::max(1, status.level.Value()))
                            : 1;
  return {.life = balance.hp * byLevel, .attack = balance.attack * byLevel, .robbery = std::floor(balance.goldDrop)};
}

void PlayerServer::UpdateComputerStats() {
  if (!CurrentState()) return;
  // Taken before the maximum changes: with 50 of 100 and a new maximum of 150, the last line sets
  // 75.
  const float hpRate = GetOwnerHPRate();
  if (IsEnemy() && intelligenceBotControl) {
    const BotSettings& botData = intelligenceBotControl->BotData();
    status.level.SetValue(botData.LevelAt(battle->ElapsedTime()));
    expRate = botData.ExpRate(status.level.Value());
  }
  UpdateChangeableStatus();
  status.hp.SetValue(hpRate * float(status.maxHp.Value()));
}

void PlayerServer::UpdateEnemy() {
  if (!intelligenceBotControl) return;
  const BotSettings& botData = intelligenceBotControl->BotData();
  // The stats are worked out again just when the level for the elapsed time differs from the
  // present one.
  if (botData.autoLevelUpTime > 0 && botData.LevelAt(battle->ElapsedTime()) != status.level.Value())
    UpdateComputerStats();
}

}  // namespace Qel
