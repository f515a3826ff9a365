/*
 * Moves frames between the handlers and either the network or the queue of a local peer. Frames
 * from both sources pass through Receive, which finds the handler by type and counts what it
 * drops. Transmit sends an UnreliableTwice frame again at once or, while bundling, at the next
 * BeginBundle.
 */
#include "battle/protocol/link/Link.h"

#include "engine/base/Log.h"

namespace Qel::Packet {

static_assert(MaxFrameBytes <= DatagramNetworkProvider::MaxMessageBytes);

Link::Link(Numbers accepted, NaNs sent, size_t longestList)
    : accepted(accepted), longestList(longestList), writer(sent) {
  network.dataReceived.Add(this, &Link::Receive);
}

void Link::DrainLocal() {
  localPackets.Drain([this](ByteView frame) {
    if (IsAlive()) Receive(LocalConnection, frame);  // a handler may have ended the battle
  });
}

void Link::BeginBundle() {
  isBundling = true;
  network.Hold();
  auto receiver = repeatReceivers.begin();
  // Transmit adds a frame and its receiver together, so the two lists are walked in step.
  repeats.Drain([&](ByteView frame) { TransmitOnce(*receiver++, frame, /*isReliable=*/false); });
  repeatReceivers.clear();
}

void Link::SendBundle() {
  isBundling = false;
  network.Flush();
}

void Link::Receive(ConnectionId from, ByteView frame) {
  try {
    const MessageType type = MessageUtility::TypeOf(frame);
    const auto handler = handlers.find(type);
    if (handler == handlers.end()) {
      ++drops.unhandled;
    } else if (!Admit(from, type)) {
      ++drops.refused;
    } else {
      handler->second(from, frame);
    }
  } catch (const PacketError& error) {
    // This also counts a handler that used an absent record, since that throws PacketError too.
    ++drops.malformed;
    Log::Debug("Dropped a frame of connection {}: {}", from, error.what());
  } catch (...) {
    ++drops.failed;
    Log::Failure(fmt::format("Handling a frame of connection {}", from));
  }
}

void Link::Pair(Link& first, Link& second) {
  first.localPeer = &second;
  second.localPeer = &first;
}

bool Link::Transmit(ConnectionId to, ByteView frame, Delivery delivery) {
  // If the first sending fails, no repeat is tried or stored.
  if (!TransmitOnce(to, frame, delivery == Delivery::Reliable)) return false;
  if (delivery != Delivery::UnreliableTwice) return true;
  if (!isBundling) return TransmitOnce(to, frame, /*isReliable=*/false);
  repeats.Add(frame);
  repeatReceivers.push_back(to);
  return true;
}

// A local frame waits in the peer's queue until its DrainLocal, and isReliable makes no difference
// to it.
bool Link::TransmitOnce(ConnectionId to, ByteView frame, bool isReliable) {
  if (to != LocalConnection) return network.Send(to, frame, isReliable);
  if (!localPeer) return false;
  localPeer->localPackets.Add(frame);
  return true;
}

}  // namespace Qel::Packet
