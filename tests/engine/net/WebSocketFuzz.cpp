#include "engine/frame/Frame.h"
#include "engine/net/WebSocket.h"
#include "tests/engine/net/ScriptedServer.h"

namespace Qel {
namespace {

// One for all inputs: the port of a server that has hung up stays taken for a minute, and the machine would run out.
class InputServer {
 public:
  // For the next connection.
  void Serve(std::string_view bytes) {
    const std::lock_guard lock(mutex);
    input = bytes;
  }
  std::string Address() const { return server.Address(); }

 private:
  void Answer(Peer& peer) {
    const std::lock_guard lock(mutex);
    const bool asFrames = input.size() % 4 != 0;
    asFrames ? peer.AcceptWebSocket() : peer.ReadRequest();
    peer.Write(input);
  }

  std::mutex mutex;
  std::string input;
  const ScriptedServer server{[this](Peer& peer) { Answer(peer); }};
};

Task<> ReceiveAll(std::string url) {
  try {
    const Own<WebSocket> socket = co_await WebSocket::Connect({.url = url, .maxMessageSize = 1000});
    for (bool open = true; open;) open = (co_await socket->Receive()).kind != WebSocket::Message::Kind::Close;
  } catch (const NetError&) {
  }
}

}  // namespace
}  // namespace Qel

// The bytes come over a real connection: as frames, or in place of the handshake's answer.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  static InputServer& server = *new InputServer;  // never ended: its thread would leave after OpenSSL has
  server.Serve(AsText({data, size}));
  const Task<> receiving = ReceiveAll("ws://" + server.Address());
  while (!receiving.IsDone()) Frame::Run(0);
  receiving.Result();
  Frame::Shutdown();
  return 0;
}
