#pragma once

#include "engine/datagram/ConnectionId.h"
#include "engine/object/Ref.h"

namespace Qel {

class PlayerServer;

// A connection that has joined the battle, and what the server has told it so far.
struct Viewer {
  // A player who is out and watches another sees the world late, so as not to help their team.
  bool IsDelayed() const { return player && referenceObjectId > 0; }
  // The object around which it sees the world; 0 for all of the world.
  int32_t CenterObjectId() const;

  ConnectionId connection = NoConnection;
  Ref<PlayerServer> player;       // empty for the audience
  int32_t referenceObjectId = 0;  // whom it watches
  int32_t referenceFrame = 0;     // orders the client's reports of that
  int32_t completeSendsLeft = 0;  // after it has turned to someone else, it gets all players for a moment
  int32_t sentSnapshotFrame = 0;
  float sentDamageTime = 0;
  float sentStateChangeTime = 0;
  size_t totalSentBytes = 0;  // of snapshots, hits and state changes
  // Its chat lines and pins are passed on no faster than a person makes them. Unused turns add up, since a line that
  // has stalled brings several at once.
  float relayTurns = 0;
  float lastRelayTime = 0;
};

}  // namespace Qel
