#include "tools/lossyrelay/LossyRelay.h"

#include <array>
#include <system_error>

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Qel {
namespace {

constexpr std::chrono::milliseconds Delay{20};
constexpr size_t MaxDatagramBytes = 4096;

struct LoopbackAddress {
  explicit LoopbackAddress(uint16_t port = 0) : address{AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}} {}
  sockaddr* Raw() { return reinterpret_cast<sockaddr*>(&address); }
  uint16_t Port() const { return ntohs(address.sin_port); }

  sockaddr_in address;
  socklen_t size = sizeof address;
};

int OpenSocket() {
  const int opened = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0);
  LoopbackAddress any;
  if (opened < 0 || bind(opened, any.Raw(), any.size) != 0) {
    throw std::system_error(errno, std::generic_category(), "Can't open the relay's socket");
  }
  return opened;
}

}  // namespace

LossyRelay::LossyRelay(uint16_t serverPort, const Faults& faults)
    : faults(faults), serverPort(serverPort), socket(OpenSocket()) {}

LossyRelay::~LossyRelay() { close(socket); }

uint16_t LossyRelay::Port() const {
  LoopbackAddress own;
  getsockname(socket, own.Raw(), &own.size);
  return own.Port();
}

void LossyRelay::Update() {
  std::array<uint8_t, MaxDatagramBytes> buffer;
  LoopbackAddress sender;
  for (ssize_t size; (size = recvfrom(socket, buffer.data(), buffer.size(), 0, sender.Raw(), &sender.size)) > 0;) {
    const bool isFromServer = sender.Port() == serverPort;
    if (!isFromServer) clientPort = sender.Port();
    Pass(std::span(buffer).first(size), isFromServer ? clientPort : serverPort);
  }
  for (; !delayed.empty() && delayed.front().due <= Clock::now(); delayed.pop_front()) {
    Send(delayed.front().bytes, delayed.front().port);
  }
}

void LossyRelay::Pass(std::span<uint8_t> datagram, uint16_t port) {
  if (Befalls(faults.lost)) return;
  if (Befalls(faults.damaged)) datagram[random.Next() % datagram.size()] ^= 1 << random.Range(0, 8);
  if (Befalls(faults.twice)) Send(datagram, port);
  if (Befalls(faults.late)) {
    delayed.push_back({Clock::now() + Delay, port, ToBytes(datagram)});
  } else {
    Send(datagram, port);
  }
}

void LossyRelay::Send(ByteView datagram, uint16_t port) const {
  LoopbackAddress receiver(port);
  sendto(socket, datagram.data(), datagram.size(), 0, receiver.Raw(), receiver.size);
}

}  // namespace Qel
