#pragma once

#include <chrono>
#include <map>

#include "engine/base/Bytes.h"
#include "engine/base/Random.h"

namespace Qel {

// A bad network on the loopback: clients connect to the relay's port in place of the server's, and datagrams in
// both directions are lost, delayed, repeated and damaged. Its owner calls Update as often as it can.
class LossyRelay {
 public:
  // The first four are fractions of the datagrams.
  struct Faults {
    float lost = 0;
    float late = 0;
    float twice = 0;
    float damaged = 0;                   // one bit is flipped
    std::chrono::milliseconds delay{0};  // of every datagram, each way
    size_t largestBytes = SIZE_MAX;      // of a datagram; larger ones are lost
  };

  // What the clients and the server have sent, before any loss.
  struct Traffic {
    int64_t bytesDown = 0;
    int64_t bytesUp = 0;
  };

  // With `port` 0 the system chooses one.
  LossyRelay(uint16_t serverPort, const Faults& faults, uint16_t port = 0);
  ~LossyRelay();
  LossyRelay(const LossyRelay&) = delete;
  LossyRelay& operator=(const LossyRelay&) = delete;

  uint16_t Port() const;
  void Update();

  Faults faults;
  Traffic traffic;

 private:
  using Clock = std::chrono::steady_clock;

  struct Datagram {
    int socket = 0;
    uint16_t port = 0;
    Bytes bytes;
  };

  bool Befalls(float share) { return share > 0 && random.Value() <= share; }
  void Pass(Datagram datagram);

  const uint16_t serverPort;
  const int socket;                       // towards the clients
  std::map<uint16_t, int> serverSockets;  // by the client's port, so that the server can tell the clients apart
  Random random;
  std::multimap<Clock::time_point, Datagram> underWay;  // by when they are due
};

}  // namespace Qel
