#pragma once

#include "battle/protocol/records/PlayerUpdate.h"

namespace Qel::Packet {

class ClientLink;

// Collects the local player's updates and sends them at an interval, or at once when an input flag has changed. The
// battle client owns it, and steps it from the moment at which its join is complete.
class PlayerUpdateBatcher {
 public:
  explicit PlayerUpdateBatcher(float intervalSeconds) : intervalSeconds(intervalSeconds) {}

  void Add(const PlayerUpdate& update);
  // A batch goes out at the interval even when it is empty.
  void Step(float deltaSeconds, ClientLink& link);

 private:
  float intervalSeconds;
  float waitedSeconds = 0;
  bool isUrgent = false;
  Shared<PlayerUpdate> previous;
  PlayerUpdates pending;
};

}  // namespace Qel::Packet
