#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "tools/homeserver/Http.h"

namespace Qel::Serving {

class Service;

// One thing to do on a push channel.
struct Outgoing {
  enum class Kind { Message, Stream, Close, Drop };

  Kind kind;
  std::string bytes;  // for Close, the text
};

// The sockets of the home server, and the one thread on which everything of the server runs. The HomeServer owns it.
class Transport {
 public:
  // Takes the port at once, or throws HomeServer::PortTaken; connections wait until Start.
  Transport(uint16_t port, std::chrono::milliseconds requestTimeLimit);
  ~Transport();

  uint16_t Port() const;
  std::string Address() const;

  // `service` is used until Stop returns.
  void Start(Service& service);
  void Stop();
  // Runs `work` on the server's thread and waits for it; what it throws is thrown here.
  void Run(const std::function<void()>& work);

  // Of the answers that a fault delays or never completes.
  size_t WithheldCount() const;

  // On the server's thread only.
  std::vector<int64_t> Listeners() const;
  void Send(int64_t listener, Outgoing outgoing);

 private:
  class Sockets;
  const std::unique_ptr<Sockets> sockets;
};

// The client's side, for `homeserver --tell`: one PUT to the server on `port`. Throws if none answers.
Answer Put(uint16_t port, const std::string& path, std::string body);

}  // namespace Qel::Serving
