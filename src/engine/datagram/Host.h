#pragma once

#include <memory>
#include <span>
#include <vector>

#include <enet/enet.h>

#include "engine/datagram/DatagramNetworkProvider.h"

namespace Qel {

// The open ENet host of a DatagramNetworkProvider, which owns it. It calls nobody back, so it can be closed between
// any two of its calls. Private to this folder.
class DatagramNetworkProvider::Host {
 public:
  using Packet = std::unique_ptr<ENetPacket, decltype(&enet_packet_destroy)>;

  struct Arrival {
    ENetEventType type = ENET_EVENT_TYPE_NONE;
    ConnectionId connection = NoConnection;
    Packet packet{nullptr, &enet_packet_destroy};
  };

  Host(bool isServer, uint16_t port, const std::string& ip, const DatagramSettings& settings, DatagramDrops& drops);
  ~Host();
  Host(const Host&) = delete;
  Host& operator=(const Host&) = delete;

  DatagramError Connect(const std::string& address, uint16_t port, ConnectionId& connection);
  DatagramError Disconnect(ConnectionId connection);
  void KeepPlace(ConnectionId connection);
  DatagramError Send(ConnectionId connection, ByteView message, bool isReliable);
  void Hold() { isHolding = true; }
  void Flush();
  // Starts a round of polling. Call Poll afterwards until it returns nothing.
  void BeginRound();
  Arrival Poll();
  uint16_t Port() const;

 private:
  struct Role;
  // What we keep beside each of ENet's peers.
  struct Place {
    ConnectionId connection = NoConnection;
    uint32_t takenSince = 0;  // in ENet's time; 0 until the first round after that
    bool isKept = false;
    size_t unacknowledged = 0;
    int datagramsLeft = 0;  // of those that it may send in this round
    int messagesLeft = 0;
  };

  std::span<ENetPeer> Peers() const { return {host->peers, host->peerCount}; }
  Place& PlaceOf(const ENetPeer& peer) { return places[peer.incomingPeerID]; }
  ENetPeer* FindPeer(ConnectionId connection);
  void TendPeers();
  bool NextEvent(ENetEvent& event);
  // Checks the datagram that ENet has just received, and counts it if it is dropped.
  bool Admit();
  // Returns whether a newcomer from there has a place. It may be that of another.
  bool MakeRoomFor(const ENetAddress& address);
  void Free(Place& place);

  // ENet's callback has no user pointer, so it finds the host here.
  static thread_local Host* polling;

  const DatagramSettings settings;
  DatagramDrops& drops;
  const Role& role;
  std::vector<Place> places;
  std::vector<ConnectionId> displaced;  // that hasn't been reported yet
  ConnectionId lastConnection = 0;
  bool isHolding = false;
  int workLeft = 0;  // in this round: datagrams and events
  ENetHost* host = nullptr;
};

}  // namespace Qel
