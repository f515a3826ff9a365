/*
 * Passes UDP datagrams between clients and one server on the loopback and spoils some on the way.
 * Each client port gets its own socket towards the server, so the socket on which a reply arrives
 * tells whose it is. Update drains the sockets, Pass decides the faults and queues what survives
 * by due time, and Update then sends what is due.
 */
#include "tools/lossyrelay/LossyRelay.h"

#include <array>
#include <system_error>

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Qel {
namespace {

constexpr std::chrono::milliseconds Lateness{20};
constexpr size_t MaxDatagramBytes = 4096;

struct LoopbackAddress {
  explicit LoopbackAddress(uint16_t port = 0) : address{AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}} {}
  sockaddr* Raw() { return reinterpret_cast<sockaddr*>(&address); }
  uint16_t Port() const { return ntohs(address.sin_port); }

  sockaddr_in address;
  socklen_t size = sizeof address;
};

int OpenSocket(uint16_t port = 0) {
  // Without SOCK_NONBLOCK, Drain would wait in recvfrom as soon as a socket has nothing more.
  const int opened = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0);
  LoopbackAddress own(port);
  if (opened < 0 || bind(opened, own.Raw(), own.size) != 0) {
    throw std::system_error(errno, std::generic_category(), "Can't open the relay's socket");
  }
  return opened;
}

// Calls `take(sender's port, bytes)` for each datagram that is waiting.
template <class Take>
void Drain(int socket, Take take) {
  std::array<uint8_t, MaxDatagramBytes> buffer;
  LoopbackAddress sender;
  // An empty datagram ends the loop as well, so Pass never takes a remainder by a size of zero.
  for (ssize_t size; (size = recvfrom(socket, buffer.data(), buffer.size(), 0, sender.Raw(), &sender.size)) > 0;) {
    take(sender.Port(), ToBytes(std::span(buffer).first(size)));
  }
}

}  // namespace

LossyRelay::LossyRelay(uint16_t serverPort, const Faults& faults, uint16_t port)
    : faults(faults), serverPort(serverPort), socket(OpenSocket(port)) {}

LossyRelay::~LossyRelay() {
  close(socket);
  for (const auto& [clientPort, serverSocket] : serverSockets) close(serverSocket);
}

uint16_t LossyRelay::Port() const {
  LoopbackAddress own;
  getsockname(socket, own.Raw(), &own.size);
  return own.Port();
}

void LossyRelay::Update() {
  Drain(socket, [this](uint16_t clientPort, Bytes bytes) {
    // The check comes first because the argument of emplace would open a socket even for a known
    // client.
    if (!serverSockets.contains(clientPort)) serverSockets.emplace(clientPort, OpenSocket());
    traffic.bytesUp += std::ssize(bytes);
    Pass({serverSockets[clientPort], serverPort, std::move(bytes)});
  });
  for (const auto& [clientPort, serverSocket] : serverSockets) {
    Drain(serverSocket, [&](uint16_t, Bytes bytes) {
      traffic.bytesDown += std::ssize(bytes);
      Pass({socket, clientPort, std::move(bytes)});
    });
  }
  // The map is sorted by time, so the first datagram that is not yet due ends the loop. `due`
  // refers into the map, hence the erasing after the sending.
  for (; !underWay.empty() && underWay.begin()->first <= Clock::now(); underWay.erase(underWay.begin())) {
    const Datagram& due = underWay.begin()->second;
    LoopbackAddress receiver(due.port);
    sendto(due.socket, due.bytes.data(), due.bytes.size(), 0, receiver.Raw(), receiver.size);
  }
}

void LossyRelay::Pass(Datagram datagram) {
  if (datagram.bytes.size() > faults.largestBytes || Befalls(faults.lost)) return;
  if (Befalls(faults.damaged)) datagram.bytes[random.Next() % datagram.bytes.size()] ^= 1 << random.Range(0, 8);
  const Clock::time_point due = Clock::now() + faults.delay;
  // Queued first, since the next line moves the datagram away. The copy carries the same damage
  // but is never late: with a delay of 30 ms it is due after 30 ms, a late original after 50.
  if (Befalls(faults.twice)) underWay.emplace(due, datagram);
  underWay.emplace(Befalls(faults.late) ? due + Lateness : due, std::move(datagram));
}

}  // namespace Qel
