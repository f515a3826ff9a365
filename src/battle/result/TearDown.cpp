#include "battle/result/TearDown.h"

#include "battle/client/BattleClient.h"
#include "battle/drones/DroneClient.h"
#include "battle/drones/DroneServer.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/status/Card.h"
#include "engine/task/Awaiters.h"

namespace Qel::TearDown {
namespace {

void StandStill(PlayerOnClient& player) {
  player.isSyncServerState = false;
  player.isDoNotSyncAll = true;
  player.localTempKey = {};
  player.localTempKey.actionRotationY = ToEuler(player.GetOwnerRotation()).y;
  player.localCurrentKey = player.localTempKey;
  if (!player.IsKnockOut() && player.GetState() != PlayerStateId::Invisible) player.SetState(PlayerStateId::Idle);
}

void RemoveBuffEffectPlayer(PlayerShared& player) {
  for (const Own<Battle::Card>& card : player.cards) {
    card->energy = 0;
    card->state.SetValue(CardState::CoolTime);
  }
  player.statusEffects.Clear();
}

std::vector<Ref<PlayerShared>> AllPlayersOf(const StateBattle& battle) {
  const BattleClient& client = *battle.battleClient;
  std::vector<Ref<PlayerShared>> players(client.players.begin(), client.players.end());
  if (client.localPlayer) players.emplace_back(client.localPlayer);
  if (battle.battleServer)
    players.insert(players.end(), battle.battleServer->players.begin(), battle.battleServer->players.end());
  return players;
}

// The objects are switched off at once, so that none acts while it waits for its turn.
template <class Role>
void TakeObjectsOf(Role& role, std::vector<Ref<SceneObject>>& objects) {
  const auto take = [&objects](auto& list) {
    for (const auto& each : std::exchange(list, {})) {
      if (each) objects.emplace_back(each->object)->SetActive(false);
    }
  };
  take(role.bullets);
  take(role.drones);
  take(role.treasureChests);
  take(role.items);
}

}  // namespace

void StopEverySyncAllPlayers(BattleClient& client) {
  client.isFrozen = true;
  for (const Ref<PlayerClient>& player : client.players) StandStill(*player);
  if (!client.localPlayer) return;
  client.localPlayer->intelligencePadControl.Reset();
  StandStill(*client.localPlayer);
}

void RemoveBuffEffectAllPlayers(const StateBattle& battle) {
  for (const Ref<PlayerShared>& player : AllPlayersOf(battle)) RemoveBuffEffectPlayer(*player);
}

void HideAllPlayers(const StateBattle& battle) {
  for (const Ref<PlayerShared>& player : AllPlayersOf(battle)) player->object->SetActive(false);
}

Task<> DestroyNetworkObjects(Ref<StateBattle> battle) {
  std::vector<Ref<SceneObject>> objects;
  TakeObjectsOf(*battle->battleClient, objects);
  if (battle->battleServer) TakeObjectsOf(*battle->battleServer, objects);
  return DestroyNetworkObjectsInternal(std::move(objects));
}

Task<> DestroyNetworkObjectsInternal(std::vector<Ref<SceneObject>> objects) {
  int destroyedCount = 0;
  for (const Ref<SceneObject>& each : objects) {
    if (!each) continue;
    Destroy(each);
    if (++destroyedCount % VictoryLimitDestroyObjectPerFrame == 0) co_await NextFrame();
  }
  if (destroyedCount > 0) co_await NextFrame();
}

}  // namespace Qel::TearDown
