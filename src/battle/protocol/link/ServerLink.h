#pragma once

#include "battle/protocol/link/Link.h"
#include "battle/protocol/records/PlayerUpdate.h"
#include "battle/protocol/snapshot/SnapshotSender.h"

namespace Qel::Packet {

class ClientLink;

// The battle server's end of the wire, which the server owns. It keeps the list of connections, takes the
// acknowledgements of snapshots, reads nothing but joins of whoever isn't let in, and lets no NaN or infinity in. Such
// a number costs its frame, or in a batch of player updates only its update.
class ServerLink : public Link {
 public:
  // A client asks once. A few more are answered, and the rest is dropped unread.
  static constexpr int MaxJoinsPerConnection = 3;

  Event<ConnectionId> connected;
  Event<ConnectionId> disconnected;

  explicit ServerLink(size_t snapshotHistorySize);

  // Online. Throws if the port is taken.
  void Listen(uint16_t port, const std::string& ip, const DatagramSettings& settings = {});
  // Offline: `client` becomes the connection LocalConnection.
  void Attach(ClientLink& client);

  // Sets the one handler of a type: `handler(ConnectionId, const M&)`. The message lives for the call; keep the
  // Shared records in it for as long as you like.
  template <Message M, class Handler>
  void On(Handler handler) {
    if constexpr (std::same_as<M, PlayerUpdates>) {
      const auto handleValid = [this, handler = std::move(handler)](ConnectionId from, PlayerUpdates& batch) {
        RemoveInvalidUpdates(batch);
        handler(from, batch);
      };
      SetHandler<M>(handleValid, Numbers::Any);
    } else {
      SetHandler<M>(std::move(handler));
    }
  }

  // The sends return the size of the frame, or 0 if nothing was sent.
  template <Message M>
  size_t Send(ConnectionId to, const M& message) {
    return Transmit(to, message);
  }
  // Sends what this viewer sees as a diff against what it has acknowledged. See SnapshotSender::MakeDiff. A viewer
  // whose line is too slow gets only some of the snapshots.
  size_t SendSnapshot(ConnectionId to, const Shared<WorldSnapshot>& snapshot);
  template <Message M>
  void Broadcast(const M& message) {
    for (const ConnectionId connection : connections) Transmit(connection, message);
  }

  // Its join is accepted, so nobody else takes its place.
  void KeepPlace(ConnectionId connection);
  bool HasKeptPlace(ConnectionId connection) const;
  // From now on everything is read that this connection sends. Its place is kept, too.
  void LetIn(ConnectionId connection);
  // In the order in which they came.
  const std::vector<ConnectionId>& Connections() const { return connections; }
  // 0 if there is none.
  int32_t AcknowledgedFrame(ConnectionId connection) const;

 private:
  struct Peer {
    SnapshotSender snapshots;
    int joinsLeft = MaxJoinsPerConnection;
    bool hasKeptPlace = false;
    bool isIn = false;
  };

  bool Admit(ConnectionId from, MessageType type) override;
  void RemoveInvalidUpdates(PlayerUpdates& batch);
  void AddConnection(ConnectionId connection);
  void RemoveConnection(ConnectionId connection);

  const size_t snapshotHistorySize;
  std::vector<ConnectionId> connections;
  std::map<ConnectionId, Peer> peers;
};

}  // namespace Qel::Packet
