/*
 * Runs the client's side of a connection: the network's events keep isConnected current, by which
 * Send chooses between the server and the local peer, and Accept turns diffs into snapshots.
 */
#include "battle/protocol/link/ClientLink.h"

namespace Qel::Packet {

ClientLink::ClientLink(size_t snapshotHistorySize) : Link(Numbers::NoNaN, NaNs::Kept), snapshots(snapshotHistorySize) {
  network.connected.Add(this, [this] {
    // Set before the event, so that its handlers can already send to the server.
    isConnected = true;
    connected();
  });
  network.disconnected.Add(this, [this] {
    isConnected = false;
    disconnected();
  });
  network.failed.Add(this, [this](ConnectionId, DatagramError error) { failed(error); });
}

void ClientLink::Connect(const std::string& address, uint16_t port, const DatagramSettings& settings) {
  isConnected = false;
  network.Initialize(/*isServer=*/false, 0, {}, settings);
  connection = network.Connect(address, port);
}

// From here on nothing is sent, which would only fail.
void ClientLink::Disconnect() {
  isConnected = false;
  network.Disconnect(connection);
}

Shared<WorldSnapshot> ClientLink::Accept(const WorldSnapshotDiff& diff) {
  Shared<WorldSnapshot> snapshot = snapshots.Rebuild(diff);
  if (snapshot) {
    // Sent just for a snapshot that was rebuilt; an outdated diff is counted instead.
    Send(WorldSnapshotACK{snapshot->frame});
  } else {
    ++drops.outdated;
  }
  return snapshot;
}

}  // namespace Qel::Packet
