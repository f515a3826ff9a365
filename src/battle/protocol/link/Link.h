#pragma once

#include <functional>
#include <map>

#include "battle/protocol/MessageUtility.h"
#include "battle/protocol/link/LocalPacketQueue.h"
#include "engine/datagram/DatagramNetworkProvider.h"
#include "engine/object/Object.h"

namespace Qel::Packet {

// The connection between a server and a client in the same process.
inline constexpr ConnectionId LocalConnection = -1;

// The frames that a link has thrown away, by their reason.
struct DropCounts {
  uint64_t malformed = 0;  // cut short, an impossible list or number, a needed record absent
  uint64_t unhandled = 0;  // of an unknown type, or of one that this role has no handler for
  uint64_t refused = 0;    // a join too many, an acknowledgement of what was never sent, a stranger's frame
  uint64_t outdated = 0;   // a diff that came too late or has lost its baseline
  uint64_t failed = 0;     // the handler threw something else; that is logged

  bool operator==(const DropCounts&) const = default;
};

// What ServerLink and ClientLink share: messages go out over the network or through memory, mostly on the channel that
// their type asks for, and frames come in to a handler for each type. Nothing that arrives gets past it as an
// exception.
class Link : public Object {
 public:
  // Handles what the network has brought. At the start of each frame.
  void Poll() { network.Update(); }
  // Handles, or throws away, what the other role in this process has sent.
  void DrainLocal();
  void DiscardLocal() { localPackets.Clear(); }
  // What is sent between these two calls goes out with the second one, in as few datagrams as possible. The second copy
  // of a frame that goes twice leaves with the next bundle.
  void BeginBundle();
  void SendBundle();
  // Where both ways end.
  void Receive(ConnectionId from, ByteView frame);

  DatagramNetworkProvider& Network() { return network; }
  const DropCounts& Dropped() const { return drops; }

 protected:
  Link(Numbers accepted, NaNs sent, size_t longestList = MaxListLength);
  void OnDestroy() override { network.Shutdown(); }

  template <Message M, class Handler>
  void SetHandler(Handler handler, std::optional<Numbers> allowed = {}) {
    handlers[M::Type] = [this, numbers = allowed.value_or(accepted), handler = std::move(handler)](ConnectionId from,
                                                                                                   ByteView frame) {
      Shared<M> message = MessageUtility::Read<M>(frame, numbers, longestList);
      handler(from, message.Edit());
    };
  }
  // Returns the size of the frame, or 0 if it could not be sent.
  template <Message M>
  size_t Transmit(ConnectionId to, const M& message, Delivery delivery = DeliveryOf(M::Type)) {
    const ByteView frame = MessageUtility::Write(writer, message);
    return Transmit(to, frame, delivery) ? frame.size() : 0;
  }
  // Asked before a frame is read.
  virtual bool Admit(ConnectionId, MessageType) { return true; }
  static void Pair(Link& first, Link& second);

  DatagramNetworkProvider network;
  DropCounts drops;

 private:
  bool Transmit(ConnectionId to, ByteView frame, Delivery delivery);
  bool TransmitOnce(ConnectionId to, ByteView frame, bool isReliable);

  const Numbers accepted;
  const size_t longestList;
  BitWriter writer;
  std::map<MessageType, std::function<void(ConnectionId, ByteView)>> handlers;
  LocalPacketQueue localPackets;
  LocalPacketQueue repeats;  // a lost datagram must not take both copies along
  std::vector<ConnectionId> repeatReceivers;
  bool isBundling = false;
  Ref<Link> localPeer;
};

}  // namespace Qel::Packet
