#include "battle/protocol/link/ServerLink.h"

#include "battle/protocol/link/ClientLink.h"

namespace Qel::Packet {

namespace {

// A client's longest list has its updates since the last batch, which is a few frames.
constexpr size_t LongestList = 256;

}  // namespace

ServerLink::ServerLink(size_t snapshotHistorySize)
    : Link(Numbers::Finite, NaNs::Zeroed, LongestList), snapshotHistorySize(snapshotHistorySize) {
  network.connected.Add(this, &ServerLink::AddConnection);
  network.disconnected.Add(this, &ServerLink::RemoveConnection);
  On<WorldSnapshotACK>([this](ConnectionId from, const WorldSnapshotACK& acknowledgement) {
    if (!peers.at(from).snapshots.Acknowledge(acknowledgement.frame)) ++drops.refused;
  });
}

void ServerLink::Listen(uint16_t port, const std::string& ip, const DatagramSettings& settings) {
  network.Initialize(/*isServer=*/true, port, ip, settings);
}

void ServerLink::Attach(ClientLink& client) {
  Pair(*this, client);
  AddConnection(LocalConnection);
}

size_t ServerLink::SendSnapshot(ConnectionId to, const Shared<WorldSnapshot>& snapshot) {
  const auto peer = peers.find(to);
  if (peer == peers.end()) return 0;
  SnapshotSender& snapshots = peer->second.snapshots;
  if (to != LocalConnection && snapshots.ShouldSkip(snapshot->frame, SnapshotSender::Clock::now())) return 0;
  const WorldSnapshotDiff* diff = snapshots.MakeDiff(snapshot);
  if (!diff) return 0;
  return Transmit(to, *diff, snapshots.AwaitsAnswer() ? Delivery::Reliable : Delivery::Unreliable);
}

void ServerLink::KeepPlace(ConnectionId connection) {
  const auto peer = peers.find(connection);
  if (peer != peers.end()) peer->second.hasKeptPlace = true;
  network.KeepPlace(connection);
}

bool ServerLink::HasKeptPlace(ConnectionId connection) const {
  const auto peer = peers.find(connection);
  return peer != peers.end() && peer->second.hasKeptPlace;
}

void ServerLink::LetIn(ConnectionId connection) {
  KeepPlace(connection);
  const auto peer = peers.find(connection);
  if (peer != peers.end()) peer->second.isIn = true;
}

int32_t ServerLink::AcknowledgedFrame(ConnectionId connection) const {
  const auto peer = peers.find(connection);
  return peer == peers.end() ? 0 : peer->second.snapshots.AcknowledgedFrame();
}

bool ServerLink::Admit(ConnectionId from, MessageType type) {
  const auto peer = peers.find(from);
  if (peer == peers.end()) return false;
  if (type != MessageType::JoinRequest) return peer->second.isIn;
  if (peer->second.joinsLeft == 0) return false;
  --peer->second.joinsLeft;
  return true;
}

void ServerLink::RemoveInvalidUpdates(PlayerUpdates& batch) {
  drops.malformed += std::erase_if(batch.playerUpdates, [](const Shared<PlayerUpdate>& update) {
    return !update || !update->HasOnlyFiniteNumbers();
  });
}

void ServerLink::AddConnection(ConnectionId connection) {
  if (!peers.try_emplace(connection, Peer{SnapshotSender(snapshotHistorySize)}).second) return;
  connections.push_back(connection);
  connected(connection);
}

void ServerLink::RemoveConnection(ConnectionId connection) {
  peers.erase(connection);
  std::erase(connections, connection);
  disconnected(connection);
}

}  // namespace Qel::Packet
