#include "engine/datagram/Host.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <stdexcept>
#include <utility>

#include <fmt/format.h>
#include <poll.h>

#include "engine/crypto/Digest.h"
#include "engine/datagram/Library.h"

namespace Qel {
namespace {

enum Channel : uint8_t { ReliableChannel, UnreliableChannel, ChannelCount };

// With the 28 bytes of IP and UDP that makes packets of 1400, which DSL and VPN lines carry, too. Larger ones may
// get lost there, and nobody tells the sender.
constexpr uint32_t DatagramBytes = 1372;
constexpr uint32_t PingMilliseconds = 500;
constexpr uint32_t RetryMilliseconds = 100;
constexpr size_t MaxWaitingBytes = 4 * DatagramNetworkProvider::MaxMessageBytes;

// Far above what honest peers cause; it keeps a flood from blocking the frame.
constexpr int MaxWorkPerRound = 16384;
// Without these ENet would drop late messages, and send large ones reliably.
constexpr uint32_t UnreliableFlags = ENET_PACKET_FLAG_UNSEQUENCED | ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT;

// ENet reads the time of day. That jumps when the machine wakes up or its clock is set, and all peers would time out.
// This time never jumps, and it hardly passes while the program itself is held up.
void SetEnetTime() {
  using std::chrono::steady_clock;
  constexpr std::chrono::milliseconds LongestStep{200};
  static steady_clock::time_point previous = steady_clock::now();
  static steady_clock::duration time = std::chrono::seconds(1);  // 0 means "never" in some of ENet's fields
  const steady_clock::time_point now = steady_clock::now();
  time += std::min<steady_clock::duration>(now - std::exchange(previous, now), LongestStep);
  enet_time_set(static_cast<uint32_t>(std::chrono::duration_cast<std::chrono::milliseconds>(time).count()));
}

void FlushHost(ENetHost& host) {
  SetEnetTime();
  enet_host_flush(&host);
}

template <class Command, class Visit>
void ForEachIn(ENetList& list, Visit visit) {
  for (ENetListNode* node = enet_list_begin(&list); node != enet_list_end(&list); node = enet_list_next(node)) {
    visit(*reinterpret_cast<Command*>(node));
  }
}

// ENet doubles the retry delay after each loss, and gives a peer up when one retry has waited for the whole time-out.
// So a few losses in a row, or one after a stall, which raises the measured times, would end a healthy connection.
void LimitRetryWaits(ENetPeer& peer) {
  const uint32_t measured = peer.lastReceiveTime ? peer.roundTripTime + 4 * peer.roundTripTimeVariance : 0;
  const uint32_t longest = std::max(RetryMilliseconds, std::min(2 * measured, peer.timeoutMinimum / 4));
  ForEachIn<ENetOutgoingCommand>(peer.sentReliableCommands, [&](ENetOutgoingCommand& command) {
    if (command.roundTripTimeout <= longest) return;
    command.roundTripTimeout = longest;
    peer.nextTimeout = command.sentTime;  // makes ENet check its time-outs again
  });
}

size_t BytesWaitingIn(ENetList& list) {
  size_t bytes = 0;
  ForEachIn<ENetIncomingCommand>(list, [&](const ENetIncomingCommand& command) {
    if (command.packet) bytes += command.packet->dataLength;
  });
  return bytes;
}

// ENet 1.3.17 keeps counting the incomplete messages that it has discarded. On a lossy link the count would reach the
// limit, and the connection would stay open but receive nothing.
void RecountWaitingBytes(ENetPeer& peer) {
  peer.totalWaitingData = BytesWaitingIn(peer.dispatchedCommands);
  for (ENetChannel& channel : std::span(peer.channels, peer.channelCount)) {
    peer.totalWaitingData +=
        BytesWaitingIn(channel.incomingReliableCommands) + BytesWaitingIn(channel.incomingUnreliableCommands);
  }
}

bool HasDatagramWaiting(ENetSocket socket) {
  pollfd request{.fd = socket, .events = POLLIN};
  return poll(&request, 1, 0) > 0;
}

// The same as enet_crc32, which takes 8 times as long.
uint32_t ChecksumOf(const ENetBuffer* parts, size_t count) {
  uint32_t sum = 0;
  for (const ENetBuffer& part : std::span(parts, count)) {
    sum = Crc32({static_cast<const uint8_t*>(part.data), part.dataLength}, sum);
  }
  return ENET_HOST_TO_NET_32(sum);
}

bool IsSameAddress(const ENetAddress& a, const ENetAddress& b) { return a.host == b.host && a.port == b.port; }

// The checksum is the header's last field. It is computed with the connection's secret number in that field.
bool HasRightChecksum(std::span<uint8_t> datagram, size_t checksumAt, uint32_t secret) {
  uint32_t claimed = 0;
  const size_t bodyAt = checksumAt + sizeof claimed;
  if (datagram.size() < bodyAt) return false;
  std::memcpy(&claimed, &datagram[checksumAt], sizeof claimed);
  const ENetBuffer parts[] = {
      {datagram.data(), checksumAt}, {&secret, sizeof secret}, {datagram.data() + bodyAt, datagram.size() - bodyAt}};
  return ChecksumOf(parts, std::size(parts)) == claimed;
}

}  // namespace

struct DatagramNetworkProvider::Host::Role {
  size_t connections;
  int socketReceiveBytes;
  size_t unacknowledgedMessages;
  // What it takes from each peer in a round, so that one doesn't crowd out the others. More is dropped.
  int datagrams;
  int messages;

  static const Role Server, Client;
};
const DatagramNetworkProvider::Host::Role DatagramNetworkProvider::Host::Role::Server{128, 1 << 20, 4096, 64, 256};
const DatagramNetworkProvider::Host::Role DatagramNetworkProvider::Host::Role::Client{1, 1 << 16, 128, MaxWorkPerRound,
                                                                                      MaxWorkPerRound};

thread_local DatagramNetworkProvider::Host* DatagramNetworkProvider::Host::polling = nullptr;

DatagramNetworkProvider::Host::Host(bool isServer, uint16_t port, const std::string& ip,
                                    const DatagramSettings& settings, DatagramDrops& drops)
    : settings(settings), drops(drops), role(isServer ? Role::Server : Role::Client) {
  ENetAddress address{ENET_HOST_ANY, isServer ? port : uint16_t{ENET_PORT_ANY}};
  const bool isKnown = !isServer || ip.empty() || enet_address_set_host(&address, ip.c_str()) == 0;
  if (isKnown && StartDatagramLibrary()) host = enet_host_create(&address, role.connections, ChannelCount, 0, 0);
  if (!host) throw std::runtime_error(fmt::format("Can't open a datagram socket at {}:{}", ip, address.port));

  places.resize(role.connections);
  enet_socket_set_option(host->socket, ENET_SOCKOPT_RCVBUF, role.socketReceiveBytes);
  host->mtu = DatagramBytes;
  for (ENetPeer& peer : Peers()) peer.mtu = DatagramBytes;
  host->maximumPacketSize = MaxMessageBytes;
  host->maximumWaitingData = MaxWaitingBytes;
  host->checksum = &ChecksumOf;
  host->intercept = [](ENetHost*, ENetEvent*) { return polling->Admit() ? 0 : 1; };
  host->duplicatePeers = isServer ? settings.maxConnectionsPerAddress : 0;  // also limits datagrams that pass Admit
}

DatagramNetworkProvider::Host::~Host() {
  for (ENetPeer& peer : Peers()) enet_peer_disconnect_now(&peer, 0);
  enet_host_destroy(host);
}

DatagramError DatagramNetworkProvider::Host::Connect(const std::string& address, uint16_t port,
                                                     ConnectionId& connection) {
  ENetAddress remote{ENET_HOST_ANY, port};
  if (enet_address_set_host(&remote, address.c_str()) != 0) return DatagramError::UnknownAddress;
  const ENetPeer* peer = enet_host_connect(host, &remote, ChannelCount, 0);
  if (!peer) return DatagramError::NoFreeConnection;
  connection = PlaceOf(*peer).connection = ++lastConnection;
  // The system then drops whatever doesn't come from the server: junk, and requests to take the server's place.
  enet_socket_connect(host->socket, &remote);
  FlushHost(*host);
  return DatagramError::None;
}

DatagramError DatagramNetworkProvider::Host::Disconnect(ConnectionId connection) {
  ENetPeer* peer = FindPeer(connection);
  if (!peer) return DatagramError::NotConnected;
  enet_peer_disconnect_later(peer, 0);
  // A connection attempt that is still in progress ends at once, without an event.
  if (peer->state == ENET_PEER_STATE_DISCONNECTED) Free(PlaceOf(*peer));
  FlushHost(*host);
  return DatagramError::None;
}

void DatagramNetworkProvider::Host::KeepPlace(ConnectionId connection) {
  if (const ENetPeer* peer = FindPeer(connection)) PlaceOf(*peer).isKept = true;
}

void DatagramNetworkProvider::Host::Free(Place& place) {
  place.connection = NoConnection;
  place.takenSince = 0;
  place.isKept = false;
}

DatagramError DatagramNetworkProvider::Host::Send(ConnectionId connection, ByteView message, bool isReliable) {
  ENetPeer* peer = FindPeer(connection);
  if (!peer || peer->state != ENET_PEER_STATE_CONNECTED) return DatagramError::NotConnected;
  if (message.size() > MaxMessageBytes) return DatagramError::TooLarge;
  Place& place = PlaceOf(*peer);
  if (isReliable && place.unacknowledged >= role.unacknowledgedMessages) return DatagramError::QueueFull;

  const uint32_t flags = isReliable ? uint32_t{ENET_PACKET_FLAG_RELIABLE} : UnreliableFlags;
  Packet packet(enet_packet_create(message.data(), message.size(), flags), &enet_packet_destroy);
  if (!packet) throw std::bad_alloc();
  if (isReliable) {
    ++place.unacknowledged;
    packet->userData = &place;
    packet->freeCallback = [](ENetPacket* done) { --static_cast<Place*>(done->userData)->unacknowledged; };
  }
  if (enet_peer_send(peer, isReliable ? ReliableChannel : UnreliableChannel, packet.get()) != 0) {
    return DatagramError::NotConnected;
  }
  (void)packet.release();
  if (!isHolding) FlushHost(*host);
  return DatagramError::None;
}

void DatagramNetworkProvider::Host::Flush() {
  isHolding = false;
  FlushHost(*host);
}

// Runs for every peer in every frame, because ENet resets a peer with each connection and doesn't report half-open
// ones.
void DatagramNetworkProvider::Host::TendPeers() {
  const auto timeout = static_cast<uint32_t>(settings.disconnectTimeout.count());
  for (ENetPeer& peer : Peers()) {
    uint32_t& takenSince = PlaceOf(peer).takenSince;
    if (peer.state == ENET_PEER_STATE_DISCONNECTED) {
      takenSince = 0;
      continue;
    }
    if (takenSince == 0) takenSince = enet_time_get();
    enet_peer_timeout(&peer, 0, timeout, timeout);
    enet_peer_ping_interval(&peer, PingMilliseconds);
    // Keeps ENet from dropping unreliable messages when the round-trip time varies. The handshake compares this value,
    // so it can only be set once connected.
    if (peer.state == ENET_PEER_STATE_CONNECTED) peer.packetThrottleDeceleration = 0;
    LimitRetryWaits(peer);
    RecountWaitingBytes(peer);
  }
}

void DatagramNetworkProvider::Host::BeginRound() {
  SetEnetTime();
  workLeft = MaxWorkPerRound;
  for (Place& place : places) {
    // What a stalled line has held back comes at once, so the shares of some silent rounds are kept.
    place.datagramsLeft = std::min(std::max(place.datagramsLeft, 0) + role.datagrams, 4 * role.datagrams);
    place.messagesLeft = role.messages;
  }
  TendPeers();
}

DatagramNetworkProvider::Host::Arrival DatagramNetworkProvider::Host::Poll() {
  for (ENetEvent event{}; NextEvent(event);) {
    Place& place = PlaceOf(*event.peer);
    if (event.type == ENET_EVENT_TYPE_CONNECT && place.connection == NoConnection) place.connection = ++lastConnection;
    Arrival arrival{event.type, place.connection, Packet(event.packet, &enet_packet_destroy)};
    if (event.type == ENET_EVENT_TYPE_DISCONNECT) Free(place);
    if (event.type == ENET_EVENT_TYPE_RECEIVE && --place.messagesLeft < 0) {
      ++drops.excessive;
      continue;
    }
    // A peer may disconnect before its connection has been reported.
    if (arrival.connection != NoConnection) return arrival;
  }
  if (displaced.empty()) return {};
  const ConnectionId gone = displaced.back();
  displaced.pop_back();
  return {ENET_EVENT_TYPE_DISCONNECT, gone};
}

// ENet stops reading at an empty or oversized datagram. If that ended the poll, anybody could block a server by sending
// one such datagram per frame.
bool DatagramNetworkProvider::Host::NextEvent(ENetEvent& event) {
  polling = this;
  while (workLeft-- > 0) {
    errno = 0;
    const int result = enet_host_service(host, &event, 0);
    if (result > 0) return true;
    if (result < 0 && errno == 0) ++drops.damaged;  // an oversized datagram: the only failure without errno
    if (!HasDatagramWaiting(host->socket)) break;
  }
  return false;
}

uint16_t DatagramNetworkProvider::Host::Port() const { return host->address.port; }

ENetPeer* DatagramNetworkProvider::Host::FindPeer(ConnectionId connection) {
  if (connection == NoConnection) return nullptr;
  const auto place = std::ranges::find(places, connection, &Place::connection);
  return place == places.end() ? nullptr : &Peers()[place - places.begin()];
}

// ENet verifies the checksum too, but doesn't report what it drops.
bool DatagramNetworkProvider::Host::Admit() {
  --workLeft;
  const std::span datagram(host->receivedData, host->receivedDataLength);
  const uint16_t header = datagram.size() < sizeof(uint16_t) ? 0 : datagram[0] << 8 | datagram[1];
  const size_t peerId = header & ENET_PROTOCOL_MAXIMUM_PEER_ID;
  if (peerId < host->peerCount && IsSameAddress(Peers()[peerId].address, host->receivedAddress) &&
      --places[peerId].datagramsLeft < 0) {
    ++drops.excessive;
    return false;
  }
  const size_t checksumAt = header & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME ? sizeof(ENetProtocolHeader) : sizeof header;
  if (!HasRightChecksum(datagram, checksumAt, peerId < host->peerCount ? Peers()[peerId].connectID : 0)) {
    ++drops.damaged;
    return false;
  }
  // ENet would give up a peer whose acknowledgements are unlucky, however much else arrives from it.
  if (peerId < host->peerCount) Peers()[peerId].earliestTimeout = 0;
  const std::span commands = datagram.subspan(checksumAt + sizeof(uint32_t));
  const bool asksToConnect =
      !commands.empty() && (commands[0] & ENET_PROTOCOL_COMMAND_MASK) == ENET_PROTOCOL_COMMAND_CONNECT;
  if (asksToConnect && !MakeRoomFor(host->receivedAddress)) {
    ++drops.refusedConnects;
    return false;
  }
  return true;
}

bool DatagramNetworkProvider::Host::MakeRoomFor(const ENetAddress& address) {
  // Long enough to join over a bad line, or those who come back all the time would displace everybody.
  constexpr uint32_t ShortestStay = 4000;
  size_t taken = 0;
  size_t takenByAddress = 0;
  for (const ENetPeer& peer : Peers()) {
    if (peer.state == ENET_PEER_STATE_DISCONNECTED) continue;
    if (IsSameAddress(peer.address, address)) return true;  // it has its place, and only asks again
    ++taken;
    if (peer.address.host == address.host) ++takenByAddress;
  }
  const bool isShareTaken = takenByAddress >= settings.maxConnectionsPerAddress;
  if (taken < host->peerCount && !isShareTaken) return true;

  ENetPeer* oldest = nullptr;
  uint32_t longestStay = ShortestStay;
  for (ENetPeer& peer : Peers()) {
    const Place& place = PlaceOf(peer);
    if (place.takenSince == 0 || place.isKept || (isShareTaken && peer.address.host != address.host)) continue;
    const uint32_t stay = enet_time_get() - place.takenSince;
    if (stay < longestStay) continue;
    longestStay = stay;
    oldest = &peer;
  }
  if (!oldest) return false;
  if (PlaceOf(*oldest).connection != NoConnection) displaced.push_back(PlaceOf(*oldest).connection);
  Free(PlaceOf(*oldest));
  enet_peer_disconnect_now(oldest, 0);
  return true;
}

}  // namespace Qel
