#pragma once

#include <chrono>
#include <memory>
#include <string>

#include "engine/base/Bytes.h"
#include "engine/datagram/ConnectionId.h"
#include "engine/object/Event.h"

namespace Qel {

enum class DatagramError { None, NotOpen, UnknownAddress, NoFreeConnection, NotConnected, TooLarge, QueueFull };

struct DatagramSettings {
  // A peer that is silent for so long is disconnected.
  std::chrono::milliseconds disconnectTimeout{5000};
  // Players may share an address, but one address must not take all of a server's places.
  size_t maxConnectionsPerAddress = 64;
};

// Datagrams and messages that were thrown away before they reached the game.
struct DatagramDrops {
  uint64_t damaged = 0;  // with a wrong checksum, or oversized
  uint64_t refusedConnects = 0;
  uint64_t excessive = 0;  // more at once than a server takes from one peer
};

// Messages over UDP on a reliable and an unreliable channel; both split what exceeds a datagram. It is a server of up
// to 128 connections or a client of one. Its owner calls Update once a frame, on the main thread.
class DatagramNetworkProvider {
 public:
  static constexpr size_t MaxMessageBytes = 1 << 20;

  // These three are raised by Update only. The bytes are valid during the call.
  Event<ConnectionId> connected;
  Event<ConnectionId> disconnected;  // also when connecting has timed out
  Event<ConnectionId, ByteView> dataReceived;
  // Raised by the call that fails.
  Event<ConnectionId, DatagramError> failed;

  DatagramNetworkProvider();
  ~DatagramNetworkProvider();

  // A server listens on `port` (0: any free one) at `ip` (empty: all addresses); a client ignores both.
  // Throws std::runtime_error if the socket can't be opened.
  void Initialize(bool isServer, uint16_t port = 0, const std::string& ip = {}, const DatagramSettings& settings = {});
  // Notifies the peers and closes the socket, without raising events. A listener may call it.
  void Shutdown();

  // Returns the id that `connected` will report, or NoConnection.
  ConnectionId Connect(const std::string& address, uint16_t port);
  // What is queued still goes out; then `disconnected` is raised on both sides.
  bool Disconnect(ConnectionId connection);
  // On a server that is full, a newcomer takes the oldest place that nobody has kept.
  void KeepPlace(ConnectionId connection);
  // Copies the bytes and sends them at once. An unreliable message arrives whole or not at all, in any order.
  bool Send(ConnectionId connection, ByteView message, bool isReliable);
  // Messages that are sent between these two calls wait for the second one, and those to one peer share datagrams.
  void Hold();
  void Flush();
  void Update();

  // 0 while it is not open.
  uint16_t Port() const;
  const DatagramDrops& Dropped() const { return drops; }

 private:
  class Host;

  bool Report(ConnectionId connection, DatagramError error);

  DatagramDrops drops;
  std::unique_ptr<Host> host;
};

}  // namespace Qel
