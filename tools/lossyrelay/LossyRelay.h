#pragma once

#include <chrono>
#include <deque>

#include "engine/base/Bytes.h"
#include "engine/base/Random.h"

namespace Qel {

// A bad network on the loopback: one client connects to the relay's port in place of the server's, and datagrams in
// both directions are lost, delayed, repeated and damaged. A test owns it and calls Update as often as it can.
class LossyRelay {
 public:
  // Each is the fraction of the datagrams that are affected.
  struct Faults {
    float lost = 0;
    float late = 0;
    float twice = 0;
    float damaged = 0;  // one bit is flipped
  };

  LossyRelay(uint16_t serverPort, const Faults& faults);
  ~LossyRelay();
  LossyRelay(const LossyRelay&) = delete;
  LossyRelay& operator=(const LossyRelay&) = delete;

  uint16_t Port() const;
  void Update();

  Faults faults;

 private:
  using Clock = std::chrono::steady_clock;

  struct Delayed {
    Clock::time_point due;
    uint16_t port = 0;
    Bytes bytes;
  };

  bool Befalls(float share) { return share > 0 && random.Value() <= share; }
  void Pass(std::span<uint8_t> datagram, uint16_t port);
  void Send(ByteView datagram, uint16_t port) const;

  const uint16_t serverPort;
  uint16_t clientPort = 0;
  const int socket;
  Random random;
  std::deque<Delayed> delayed;
};

}  // namespace Qel
