#include "battle/rules/StagePopulation.h"

#include "battle/stage/SpawnAreas.h"
#include "engine/scene/Search.h"
#include "engine/task/Awaiters.h"

namespace Qel::StagePopulation {

namespace {

constexpr int ChestsPerFrame = 4;

Task<> SpawnChests(Ref<BattleServer> server, int32_t cap) {
  int32_t made = 0;
  for (const Ref<TreasureChestSpawnArea>& area : FindObjectsOfType<TreasureChestSpawnArea>()) {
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

}  // namespace

Task<> Spawn(Ref<BattleServer> server, Caps caps) {
  co_await SpawnChests(server, caps.chests);
  SpawnGold(*server);
}

}  // namespace Qel::StagePopulation
