#pragma once

#include <span>
#include <vector>

#include "battle/protocol/records/Damages.h"
#include "battle/protocol/records/PlayerStateChanges.h"

// The two senders of events that would arrive too late in a snapshot: hits and state changes. The battle server owns
// them.
namespace Qel {

class BattleServer;
class DamageQueue;
class WorldSnapshotComponentServer;
struct Viewer;

namespace Packet {
struct PlayerSync;
}

// Sends each viewer the part of a message that happens near it: at once, or to a delayed viewer after the audience
// delay. A viewer never gets a message twice, nor an older one after a newer one.
template <class Message>
class EventRelay {
 protected:
  // `sentTime` is the field of Viewer that holds the time of the last message from this relay.
  EventRelay(BattleServer& server, const WorldSnapshotComponentServer& snapshots, float Viewer::* sentTime)
      : server(server), snapshots(snapshots), sentTime(sentTime) {}
  ~EventRelay() = default;

  // Sends `fresh`, if there is one, and the delayed messages that are due.
  void Flush(std::span<Viewer> viewers);
  // Removes the records that don't concern this player. Returns whether any are left.
  virtual bool Filter(Message& message, const Packet::PlayerSync& center) const = 0;

  BattleServer& server;
  Packet::Shared<Message> fresh;  // the message that is being collected in this frame

 private:
  struct TimestampedPacket {
    float time = 0;
    Packet::Shared<Message> message;
  };

  void FilterAndSendPacket(const TimestampedPacket& packet, Viewer& viewer, float age);

  const WorldSnapshotComponentServer& snapshots;
  float Viewer::* const sentTime;
  std::vector<TimestampedPacket> packetQueue;  // for the delayed viewers, the oldest first
};

// Sends the hits of each frame to the viewers who have dealt them, taken them, or are near them.
class DamageComponentServer final : EventRelay<Packet::Damages> {
 public:
  DamageComponentServer(BattleServer& server, const WorldSnapshotComponentServer& snapshots);

  void AddDamage(int32_t objectId, const DamageQueue& hits);
  void Update(std::span<Viewer> viewers) { Flush(viewers); }

 private:
  bool Filter(Packet::Damages& message, const Packet::PlayerSync& center) const override;

  int32_t frame = 0;  // numbers the messages
};

// At its interval, tells the viewers nearby of the players whose state has changed.
class PlayerStateChangeComponentServer final : EventRelay<Packet::PlayerStateChanges> {
 public:
  PlayerStateChangeComponentServer(BattleServer& server, const WorldSnapshotComponentServer& snapshots);

  void Update(float deltaTime, std::span<Viewer> viewers);

 private:
  void CreatePlayerStateChanges();
  bool Filter(Packet::PlayerStateChanges& message, const Packet::PlayerSync& center) const override;

  float sendingTimer = 0;
};

}  // namespace Qel
