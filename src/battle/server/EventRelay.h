#pragma once

#include <deque>

#include "battle/protocol/records/Damages.h"
#include "battle/protocol/records/PlayerStateChanges.h"

namespace Qel {

class BattleServer;
class DamageQueue;
class WorldSnapshotComponentServer;
struct Viewer;

// Sends what the snapshots would tell too late: hits, and the players' changes of state. Each viewer gets those that
// happen near it, a delayed viewer after the audience delay. The battle server owns it.
class EventRelay {
 public:
  EventRelay(BattleServer& server, const WorldSnapshotComponentServer& snapshots)
      : server(server), snapshots(snapshots) {}

  void AddDamage(int32_t objectId, const DamageQueue& hits);
  void Update(float deltaTime, std::span<Viewer> viewers);

 private:
  // What one frame has to tell.
  struct News {
    float time = 0;
    Packet::Shared<Packet::Damages> damages;
    Packet::Shared<Packet::PlayerStateChanges> stateChanges;
  };

  void CollectStateChanges(float deltaTime);
  void Send(const News& news, Viewer& viewer, float age);

  BattleServer& server;
  const WorldSnapshotComponentServer& snapshots;
  News fresh;
  std::deque<News> delayed;  // the oldest first
  int32_t damageFrame = 0;
  float stateChangeTimer = 0;
};

}  // namespace Qel
