#pragma once

#include <map>

#include "battle/protocol/link/ServerLink.h"
#include "engine/object/Own.h"
#include "tools/wiretrial/TestWorld.h"

namespace Qel {

// The server's role in a trial: it admits whoever joins and sends each the test world. The trial owns it.
class TrialServer {
 public:
  TrialServer();

  Packet::ServerLink& Link() { return *link; }
  int32_t Frame() const { return world.Frame(); }
  // The newest frame that a player has acknowledged.
  int32_t PlayersFrame() const;

  void Receive();
  void StepWorld() { world.Step(); }
  void SendWorld();

 private:
  Own<Packet::ServerLink> link;
  TestWorld world;
  std::map<ConnectionId, ParticipantType> viewers;
};

}  // namespace Qel
