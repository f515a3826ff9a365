/*
 * Passes calls on to a Host, which exists only while the socket is open, so a null host means "not
 * open". Errors become `failed` events through Report, and Update turns what the Host polls into
 * the other events. Listeners run inside these calls.
 */
#include "engine/datagram/DatagramNetworkProvider.h"

#include "engine/datagram/Host.h"

namespace Qel {

// Both are defined here because unique_ptr needs the complete Host to destroy it.
DatagramNetworkProvider::DatagramNetworkProvider() = default;
DatagramNetworkProvider::~DatagramNetworkProvider() = default;

void DatagramNetworkProvider::Initialize(bool isServer, uint16_t port, const std::string& ip,
                                         const DatagramSettings& settings) {
  // Closes the old socket before the new one opens, so the same port can be bound again. If the
  // new Host throws, the provider stays closed.
  Shutdown();
  host = std::make_unique<Host>(isServer, port, ip, settings, drops);
}

void DatagramNetworkProvider::Shutdown() { host.reset(); }

ConnectionId DatagramNetworkProvider::Connect(const std::string& address, uint16_t port) {
  ConnectionId connection = NoConnection;
  Report(NoConnection, host ? host->Connect(address, port, connection) : DatagramError::NotOpen);
  return connection;
}

bool DatagramNetworkProvider::Disconnect(ConnectionId connection) {
  return Report(connection, host ? host->Disconnect(connection) : DatagramError::NotOpen);
}

void DatagramNetworkProvider::KeepPlace(ConnectionId connection) {
  if (host) host->KeepPlace(connection);
}

bool DatagramNetworkProvider::Send(ConnectionId connection, ByteView message, bool isReliable) {
  return Report(connection, host ? host->Send(connection, message, isReliable) : DatagramError::NotOpen);
}

void DatagramNetworkProvider::Hold() {
  if (host) host->Hold();
}

void DatagramNetworkProvider::Flush() {
  if (host) host->Flush();
}

void DatagramNetworkProvider::Update() {
  if (host) host->BeginRound();
  // The host is tested again after each event, because a listener may have called Shutdown.
  while (host) {
    // The arrival owns its packet, so the bytes outlive the listener's call even if that destroys
    // the host.
    const Host::Arrival arrival = host->Poll();
    switch (arrival.type) {
      case ENET_EVENT_TYPE_NONE: return;
      case ENET_EVENT_TYPE_CONNECT: connected(arrival.connection); break;
      case ENET_EVENT_TYPE_DISCONNECT: disconnected(arrival.connection); break;
      case ENET_EVENT_TYPE_RECEIVE:
        dataReceived(arrival.connection, {arrival.packet->data, arrival.packet->dataLength});
        break;
    }
  }
}

uint16_t DatagramNetworkProvider::Port() const { return host ? host->Port() : 0; }

bool DatagramNetworkProvider::Report(ConnectionId connection, DatagramError error) {
  if (error != DatagramError::None) failed(connection, error);
  return error == DatagramError::None;
}

}  // namespace Qel
