// How the battle server makes enemies and drones, and sets their strength.

#include "battle/drones/DroneServer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "engine/scene/Template.h"
#include "shell/GameManager.h"

namespace Qel {

namespace {

// Throws if the load fails, so a caller that gets past its co_await can count on the resources.
// For type 7 the message is "the enemy 7 can't be loaded".
Task<> RequireEnemyResources(int32_t enemyTypeIndex) {
  const bool isLoaded = co_await EnemySettings::Current().LoadResources(enemyTypeIndex);
  if (!isLoaded) throw std::runtime_error("the enemy " + std::to_string(enemyTypeIndex) + " can't be loaded");
}

// The level and limit break lists take their size from the card list, so the three stay parallel:
// 3 cards give levels {1, 1, 1} and limit breaks {0, 0, 0}.
Battle::UserData UserDataOf(const EnemySettings::Enemy& enemy) {
  const std::vector<int32_t>& cards = EnemySettings::Current().emptyCards;
  return {.name = enemy.typeName,
          .characterCustomData = Game::Character{.modelType = enemy.modelType,
                                                 .characterId = Game::CharacterId(enemy.modelId),
                                                 .uniqueModelPath = enemy.modelPath},
          .cardIds = cards,
          .cardLevels = std::vector<int32_t>(cards.size(), 1),
          .cardLimitBreakCounts = std::vector<int32_t>(cards.size(), 0)};
}

}  // namespace

Task<Ref<PlayerServer>> BattleServer::AddEnemy(EnemyOrder order, RigidPose placement) {
  // Nothing is made before this has succeeded, so a failed load leaves no half-made player behind.
  co_await RequireEnemyResources(order.enemyTypeIndex).EndWith(this);
  const Ref<PlayerServer> enemy =
      AddPlayer(order.teamId, UserDataOf(EnemySettings::Current().GetEnemyById(order.enemyTypeIndex)), placement);
  enemy->SetEnemy(order.enemyTypeIndex, order.area, order.respawnTime);
  enemy->SetBot(true, {.postInit = false});
  enemy->Setup();
  enemy->status.AddGold(PlayerShared::GetEnemyInitialGold());
  co_return enemy;
}

Task<Ref<DroneServer>> BattleServer::AddDrone(EnemyOrder order) {
  co_await RequireEnemyResources(order.enemyTypeIndex).EndWith(this);
  const Ref<DroneServer> drone = Instantiate(dronePrefab)->Get<DroneServer>();
  // The team is set before Register and Init, and the drone enters `drones` last, so
  // SetEnemyBalanceSetting doesn't meet it before its Init.
  drone->teamId = order.teamId;
  Register(*drone);
  drone->Init(*this, order.enemyTypeIndex, order.area, order.respawnTime);
  co_return drones.emplace_back(drone);
}

// Stores the new setting first, then has the existing bots and drones work out their strength
// again. IsBot is the only test for players, so those who aren't bots keep their stats.
void BattleServer::SetEnemyBalanceSetting(int32_t averageUserBP) {
  enemyBalanceSetting = GameManager::I()->Settings<EnemyBalanceSettings>()->GetEnemyBalanceSetting(averageUserBP);
  for (const Ref<PlayerServer>& player : players) {
    if (player->IsBot()) player->UpdateComputerStats();
  }
  for (const Ref<DroneServer>& drone : drones) drone->CalcParameter();
}

}  // namespace Qel
