#pragma once

#include <map>
#include <span>
#include <vector>

#include "battle/protocol/records/WorldSnapshot.h"
#include "engine/datagram/ConnectionId.h"
#include "engine/object/Ref.h"

namespace Qel {

class BattleServer;
class PlayerServer;
struct Viewer;

// Makes a snapshot of the whole world at each interval, and sends each viewer its share. A delayed viewer gets the
// snapshots when they are as old as the audience delay. The battle server owns it.
class WorldSnapshotComponentServer {
 public:
  // Whether the snapshots carry the server's counters, for the developers' read-outs.
  static inline bool sendsDebug = false;

  explicit WorldSnapshotComponentServer(BattleServer& server) : server(server) {}

  void Update(float deltaTime, std::span<Viewer> viewers);
  void SendWorldSnapshotInNextUpdate() { isUrgent = true; }
  // The newest that is at least that old. Null if there is none.
  const Packet::WorldSnapshot* SnapshotOfAge(float seconds) const;

 private:
  struct Entry {
    Packet::Shared<Packet::WorldSnapshot> snapshot;
    float time = 0;
    bool includesFarPlayers = false;
  };

  void Record();
  void RankPlayers();
  Packet::Shared<Packet::WorldSnapshot> CreateWorldSnapshot();
  const Entry* EntryOfAge(float seconds) const;
  void Send(const Entry& entry, Viewer& viewer);

  BattleServer& server;
  std::vector<Entry> history;                                              // the oldest first
  std::map<ConnectionId, Packet::Shared<Packet::WorldSnapshot>> lastSent;  // to each viewer over the network
  int32_t processedFrame = 0;
  float sendingTimer = 0;
  bool isUrgent = false;
  float farPlayersTimer = 0;
  int32_t farPlayerSendsLeft = 0;
  std::vector<PlayerServer*> ranking;
};

}  // namespace Qel
