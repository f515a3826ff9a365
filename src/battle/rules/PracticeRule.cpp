/*
 * Sets up a battle for one player and answers its join. Prepare draws the start pose, makes the
 * local player and fills the stage, and only then joins; OnEventJoinRequest puts the server's
 * player at that same pose. The derived rules then poll IsPlayerThere and call ShowPlayers before
 * play begins.
 */
#include "battle/rules/PracticeRule.h"

#include "actor/Actor.h"
#include "assets/ResourceManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/rules/StagePopulation.h"
#include "battle/session/StateBattle.h"
#include "battle/session/UserDataPacket.h"
#include "battle/stage/SpawnAreas.h"
#include "engine/task/Combine.h"
#include "proto/tables/StageData.pb.h"

namespace Qel {

Task<> PracticeRule::Prepare() {
  const std::vector<Ref<PlayerSpawnArea>> areas = PlayerSpawnArea::FindInSpawnOrder();
  // Drawn once and kept, because the local player and the server's player must both get it.
  // Without an area the default pose stays.
  if (!areas.empty()) start = areas.front()->DrawPose();
  battle->cockpit->ChangeBattleRule();

  const BattleParamSettings::TrialRoom& room = BattleParams().trialRoom;
  // The smaller number wins: a stage with 12 enemies in a room that allows 8 gets 8. The enemies
  // are team 2.
  const StagePopulation::Caps caps{.enemies = std::min(battle->stageData->enemynum(), room.maxEnemies),
                                   .drones = std::min(battle->stageData->dronenum(), room.maxDrones),
                                   .chests = room.maxChests,
                                   .enemyTeamId = PlayerTeamId + 1};
  // Both must end before Join, so the joining player finds the stage filled.
  co_await All(battle->battleClient->PrepareLocalPlayer(PlayerTeamId, start),
               StagePopulation::Spawn(battle->battleServer.Get(), caps));
  battle->battleClient->Join();
}

Task<> PracticeRule::OnEventJoinRequest(ConnectionId connection, Packet::JoinRequest request) {
  const Ref<PlayerServer> player =
      co_await battle->battleServer->LoadAndAddPlayer(PlayerTeamId, Battle::FromPacket(*request.userData), start);
  player->Setup();
  player->status.AddGold(PlayerShared::GetPlayerInitialGold());
  battle->battleServer->Admit(connection, player);
}

bool PracticeRule::IsPlayerThere() const {
  const Ref<PlayerShared> player = battle->cockpit->targetPlayer;
  // There may be a target whose parts are not combined yet, so both are asked.
  return player && player->actor->isPartsCombined;
}

void PracticeRule::ShowPlayers() {
  battle->SetAllPlayersVisible(true);
  for (const Ref<PlayerServer>& player : battle->battleServer->players) player->InitRecordPosition(/*enable=*/true);
}

}  // namespace Qel
