#pragma once

#include "battle/protocol/link/Link.h"
#include "battle/protocol/snapshot/SnapshotReceiver.h"

namespace Qel::Packet {

// The battle client's end of the wire, which the client owns. It lets no frame in that holds a NaN; an infinity is
// what a half float makes of a far position, and passes.
class ClientLink : public Link {
 public:
  // Online only.
  Event<> connected;
  Event<> disconnected;  // also when the server never answered
  Event<DatagramError> failed;

  explicit ClientLink(size_t snapshotHistorySize);

  // Online; offline, the ServerLink attaches it.
  void Connect(const std::string& address, uint16_t port, const DatagramSettings& settings = {});
  void Disconnect();
  bool IsConnected() const { return isConnected; }

  // Sets the one handler of a type: `handler(const M&)`. The message lives for the call; keep the Shared records in
  // it for as long as you like.
  template <Message M, class Handler>
  void On(Handler handler) {
    SetHandler<M>([handler = std::move(handler)](ConnectionId, const M& message) { handler(message); });
  }

  // Returns the size of the frame, or 0 if there is no server to send it to.
  template <Message M>
  size_t Send(const M& message) {
    return Transmit(isConnected ? connection : LocalConnection, message);
  }

  // For the handler of WorldSnapshotDiff: rebuilds the snapshot and acknowledges it. Absent if the diff is outdated.
  Shared<WorldSnapshot> Accept(const WorldSnapshotDiff& diff);
  Shared<WorldSnapshot> NewestSnapshot() const { return snapshots.Newest(); }

 private:
  ConnectionId connection = NoConnection;
  bool isConnected = false;
  SnapshotReceiver snapshots;
};

}  // namespace Qel::Packet
