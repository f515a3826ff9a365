/*
 * Records the world at an interval and sends each viewer its part. Update takes a snapshot when
 * one is due or urgent, then picks for each viewer the newest one in the history that is old
 * enough, unless it has been sent already. Send cuts it down to what lies around the viewer and
 * lines it up with the last one sent to that connection. The history also answers SnapshotOfAge,
 * for those who need past positions. Taking a snapshot ranks the players as well, which writes to
 * their status.
 */
#include "battle/server/WorldSnapshotComponentServer.h"

#include "battle/drones/DroneServer.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/protocol/snapshot/SteadyOrder.h"
#include "battle/server/BattleHost.h"
#include "battle/server/BattleServer.h"
#include "battle/server/PartialSnapshot.h"
#include "battle/session/StateBattle.h"

namespace Qel {

namespace {

template <class Object, class Record>
void Collect(const std::vector<Ref<Object>>& objects, Packet::List<Packet::Shared<Record>>& records) {
  for (const Ref<Object>& object : objects) {
    // An object that gives an empty record is left out of the snapshot.
    if (Packet::Shared<Record> record = object->CreateSyncPacket()) records.push_back(std::move(record));
  }
}

Packet::WorldDebug CreateWorldDebug(const BattleServer& server) {
  const BattleHost* host = server.battle->host.Get();
  Packet::WorldDebug debug;
  debug.totalSessionPlayerNum = host ? std::max(1, host->PlayerCount() + host->AudienceCount()) : 1;
  for (const Ref<PlayerServer>& player : server.GetPlayersWithoutEnemy()) {
    ++(player->IsBot() ? debug.createdBotNum : debug.createdPlayerNum);
    const bool isReady = player->receivedBattleProgress >= TeamSurvivalProgress::Greeting;
    if (!player->IsBot() && isReady && player->HasClientFlag(ClientFlag::Ready)) ++debug.readyPlayerNum;
  }
  // No time may have passed, and that can't be divided by. A frame of 0.02 seconds gives 50.
  if (Time::UnscaledDelta() > 0) debug.serverFPS = Round(1 / Time::UnscaledDelta());
  return debug;
}

}  // namespace

void WorldSnapshotComponentServer::Update(float deltaTime, std::span<Viewer> viewers) {
  const BattleParamSettings::Environment& limits = BattleParams().environment;
  sendingTimer += deltaTime;
  farPlayersTimer += deltaTime;
  // The exchange stands first, so the urgent flag is cleared even when the interval is up as well.
  if (std::exchange(isUrgent, false) || sendingTimer >= limits.worldSnapshotSendingInterval) Record();

  if (lastSent.size() > viewers.size()) {  // a viewer has left
    std::erase_if(lastSent,
                  [&](const auto& sent) { return std::ranges::count(viewers, sent.first, &Viewer::connection) == 0; });
  }
  for (Viewer& viewer : viewers) {
    const Entry* entry = EntryOfAge(viewer.IsDelayed() ? limits.audienceDelayTime : 0);
    // A viewer who has just become delayed has had later frames than the delayed one, and gets
    // nothing until that has caught up. The entry is null while the history doesn't reach back far
    // enough.
    if (entry && entry->snapshot->frame > viewer.sentSnapshotFrame) Send(*entry, viewer);
  }
}

void WorldSnapshotComponentServer::Record() {
  const BattleParamSettings::Environment& limits = BattleParams().environment;
  sendingTimer = 0;
  // From time to time a run of snapshots includes the far players: with a buffer size of 3, this
  // one and the next two. An interval of zero or less turns that off.
  if (limits.worldSnapshotMovingObjectSendInterval > 0 &&
      farPlayersTimer >= limits.worldSnapshotMovingObjectSendInterval) {
    farPlayersTimer = 0;
    farPlayerSendsLeft = limits.worldSnapshotMovingObjectSendBufferSize;
  }
  // An old entry goes once the one after it is old enough to serve. With a delay of 10 and times
  // 5, 12 and 22, the 5 is erased and the 12 stays.
  history.push_back({CreateWorldSnapshot(), server.battle->ElapsedTime(), farPlayerSendsLeft > 0});
  farPlayerSendsLeft = std::max(0, farPlayerSendsLeft - 1);
  // One that is old enough for the delayed viewers always stays.
  while (history.size() > 1 && history.back().time - history[1].time >= limits.audienceDelayTime)
    history.erase(history.begin());
}

void WorldSnapshotComponentServer::RankPlayers() {
  ranking.clear();
  for (const Ref<PlayerServer>& player : server.players) {
    if (!player->IsEnemy()) ranking.push_back(player.Get());
  }
  // With equal gold, the player who got it first is ahead.
  std::ranges::sort(ranking, {}, [](const PlayerServer* player) {
    // Gold is negated to put the most first. The object id settles what is still equal, so the
    // order doesn't flip between snapshots.
    return std::tuple(-player->status.gold.Value(), player->result.latestGetGoldTime, player->GetObjectId());
  });
  for (size_t i = 0; i < ranking.size(); ++i) ranking[i]->status.realtimeRank = int32_t(i) + 1;
}

Packet::Shared<Packet::WorldSnapshot> WorldSnapshotComponentServer::CreateWorldSnapshot() {
  // Comes first, since the top player and the counts below are read from `ranking`.
  RankPlayers();
  Packet::Shared<Packet::WorldSnapshot> shared;
  Packet::WorldSnapshot& snapshot = shared.Edit();
  snapshot.frame = ++processedFrame;

  snapshot.battleSync = server.battle->rule->CreateBattleSync();
  if (snapshot.battleSync) {
    Packet::BattleSync& sync = snapshot.battleSync.Edit();
    // Knocked-out players keep their place in the ranking, so the top one is the first who is
    // still in, even if their rank is 3.
    const auto top = std::ranges::find_if(ranking, [](const PlayerServer* player) { return !player->IsKnockOut(); });
    sync.topPlayerObjectId = top == ranking.end() ? Packet::BattleSync::NoTopPlayer : (*top)->GetObjectId();
    sync.totalPlayerCount = int32_t(ranking.size());
    sync.alivePlayerCount =
        int32_t(std::ranges::count(ranking, false, [](const PlayerServer* player) { return player->IsKnockOut(); }));
    sync.isKingpinMode = server.battle->rule->IsKingpinMode();
  }

  Collect(server.players, snapshot.playerSyncs);
  // A client can't show a player that has been added but is not set up yet.
  std::erase_if(snapshot.playerSyncs, [](const auto& player) { return !player->userData; });
  Collect(server.items, snapshot.itemSyncs);
  Collect(server.bullets, snapshot.bulletSyncs);
  Collect(server.drones, snapshot.droneSyncs);
  Collect(server.treasureChests, snapshot.treasureChestSyncs);
  if (sendsDebug) snapshot.worldDebug = CreateWorldDebug(server);
  return shared;
}

// Times rise through the history, so the search from the back finds the newest entry that is old
// enough. At time 30 with an age of 10, entries of 18, 19.5 and 20.5 give the one of 19.5.
const WorldSnapshotComponentServer::Entry* WorldSnapshotComponentServer::EntryOfAge(float seconds) const {
  const float latest = server.battle->ElapsedTime() - seconds;
  const auto found =
      std::find_if(history.rbegin(), history.rend(), [&](const Entry& entry) { return entry.time <= latest; });
  return found == history.rend() ? nullptr : &*found;
}

// Don't keep the pointer past the next Record, which may drop the entry.
const Packet::WorldSnapshot* WorldSnapshotComponentServer::SnapshotOfAge(float seconds) const {
  const Entry* entry = EntryOfAge(seconds);
  return entry ? &*entry->snapshot : nullptr;
}

void WorldSnapshotComponentServer::Send(const Entry& entry, Viewer& viewer) {
  const bool hasJustTurned = viewer.completeSendsLeft > 0;
  if (hasJustTurned) --viewer.completeSendsLeft;
  const FarPlayers farPlayers = entry.includesFarPlayers || hasJustTurned ? FarPlayers::Include : FarPlayers::Omit;
  Packet::Shared<Packet::WorldSnapshot> partial =
      CreatePartialWorldSnapshot(entry.snapshot, viewer.CenterObjectId(), farPlayers, BattleParams().environment);
  if (viewer.connection != Packet::LocalConnection) {
    Packet::Shared<Packet::WorldSnapshot>& previous = lastSent[viewer.connection];
    // The first time there is no previous snapshot, and an empty one stands in. What is stored is
    // the rearranged snapshot, so the next one is lined up with what was really sent.
    Packet::KeepPlaces(partial.Edit(), previous.OrDefault());
    previous = partial;
  }
  viewer.totalSentBytes += server.Link().SendSnapshot(viewer.connection, partial);
  viewer.sentSnapshotFrame = entry.snapshot->frame;
}

}  // namespace Qel
