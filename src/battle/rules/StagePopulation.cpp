/*
 * Turns a stage's spawn areas into chests, gold, enemies and drones on the server, one group after
 * the other. Enemies and drones are first drawn up as orders under the caps and then made one by
 * one; their bots are started last. Chests and enemies are spread over frames, while the gold is
 * laid out in one go.
 */
#include "battle/rules/StagePopulation.h"

#include "battle/drones/DroneServer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/stage/SpawnAreas.h"
#include "engine/scene/Search.h"
#include "engine/task/Awaiters.h"

namespace Qel::StagePopulation {

namespace {

constexpr int ChestsPerFrame = 4;

Task<> SpawnChests(Ref<BattleServer> server, int32_t cap) {
  int32_t made = 0;
  for (const Ref<TreasureChestSpawnArea>& area : FindObjectsOfType<TreasureChestSpawnArea>()) {
    // The cap counts over all areas. With ten chests it pauses after the fourth and the eighth.
    for (int left = area->DrawSpawnNum(); left > 0 && made < cap; --left) {
      server->AddTreasureChest(*area, area->DrawPose());
      if (++made % ChestsPerFrame == 0) co_await NextFrame();
    }
  }
}

void SpawnGold(BattleServer& server) {
  for (const Ref<ItemSpawnArea>& area : FindObjectsOfType<ItemSpawnArea>()) {
    for (int left = area->DrawSpawnNum(); left > 0; --left) {
      server.AddItem({.value = area->GoldValue(), .placement = area->DrawPose()});
    }
  }
}

enum class Kind { Enemy, Drone };

// What the areas ask for of that kind, as far as the cap allows.
std::vector<BattleServer::EnemyOrder> DrawOrders(Kind kind, const Caps& caps) {
  const int32_t cap = kind == Kind::Drone ? caps.drones : caps.enemies;
  const bool mayPassCap = kind == Kind::Enemy && caps.finishesEnemyAreas;
  std::vector<BattleServer::EnemyOrder> orders;
  for (const Ref<EnemySpawnArea>& area : FindObjectsOfType<EnemySpawnArea>()) {
    // Areas are served in the order found, so late ones may get nothing. With a cap of 10 and
    // areas that ask for 6 enemies each, the second gives 4; if areas are finished it gives all 6,
    // which makes 12, and the third is not begun.
    if (std::ssize(orders) >= cap) break;
    for (const EnemySpawnArea::EnemySpawnInfo& info : area->enemySpawnInfos) {
      if (EnemySettings::Current().GetEnemyById(info.enemyTypeIndex).IsDrone() != (kind == Kind::Drone)) continue;
      for (int left = info.DrawSpawnNum(); left > 0 && (mayPassCap || std::ssize(orders) < cap); --left) {
        orders.push_back({caps.enemyTeamId, info.enemyTypeIndex, area, info.respawnTime});
      }
    }
  }
  return orders;
}

Task<> SpawnEnemiesAndDrones(Ref<BattleServer> server, Caps caps) {
  // The orders are complete before the first enemy is made, so the waits in between can't change
  // how many there are.
  for (const BattleServer::EnemyOrder& order : DrawOrders(Kind::Enemy, caps)) {
    co_await server->AddEnemy(order, order.area->DrawPose());
    co_await NextFrame();
  }
  for (const BattleServer::EnemyOrder& order : DrawOrders(Kind::Drone, caps)) co_await server->AddDrone(order);

  // Each looks for its team mates, so all of them must exist.
  for (const Ref<PlayerServer>& player : server->players) {
    if (player->IsEnemy()) player->InitBot();
  }
  for (const Ref<DroneServer>& drone : server->drones) drone->InitBot();
}

}  // namespace

Task<> Spawn(Ref<BattleServer> server, Caps caps) {
  co_await SpawnChests(server, caps.chests);
  SpawnGold(*server);
  co_await SpawnEnemiesAndDrones(server, caps);
}

}  // namespace Qel::StagePopulation
