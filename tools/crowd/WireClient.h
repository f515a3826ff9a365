#pragma once

#include <optional>

#include "battle/protocol/Messages.h"
#include "battle/protocol/link/ClientLink.h"
#include "battle/protocol/link/PlayerUpdateBatcher.h"
#include "engine/base/Random.h"
#include "engine/object/Own.h"

namespace Qel {

// A battle client without a game, which only speaks the protocol: it joins, follows the snapshots and keeps the result.
// It is so light that a test or a benchmark can fill a battle server with them. This base only watches.
class WireClient {
 public:
  // Connects to that port of the loopback, and then sends the request.
  WireClient(uint16_t port, Packet::JoinRequest request);
  virtual ~WireClient() = default;

  // Once a frame.
  void Step(float deltaTime);
  Packet::ClientLink& Link() const { return *link; }

  // The newest snapshot; empty before the first.
  const Packet::WorldSnapshot& World() const { return world.OrDefault(); }
  TeamSurvivalProgress Progress() const;
  // Null if the newest snapshot lacks that user.
  const Packet::PlayerSync* PlayerOf(int64_t userId) const;
  const Packet::PlayerSync* OwnPlayer() const { return PlayerOf(request.userData->userId); }

  const Packet::JoinRequest request;
  bool isAdmitted = false;
  bool isRefused = false;
  int snapshotCount = 0;
  std::optional<Packet::BattleResult> result;

 protected:
  virtual void Act(float /*deltaTime*/) {}
  // An update of its own player, with no key and no position, from a client that is ready for the present phase.
  Packet::PlayerUpdate NextUpdate();

  Random random;

 private:
  Own<Packet::ClientLink> link;
  Packet::Shared<Packet::WorldSnapshot> world;
  int32_t frame = 0;
};

// Plays as a restless person would: it jumps off the bus, runs about, and shoots at the nearest rival. It knows no
// stage and so reports no position: the server moves its player by the keys.
class WirePlayer final : public WireClient {
 public:
  using WireClient::WireClient;

 private:
  static constexpr float SendingInterval = 0.05f;

  void Act(float deltaTime) override;
  const Packet::PlayerSync* NearestRival(const Packet::PlayerSync& own) const;

  Packet::PlayerUpdateBatcher updates{SendingInterval};
  float secondsOnCourse = 0;
  float course = 0;  // a yaw
  bool wantsToJump = false;
};

}  // namespace Qel
