#include "engine/frame/Frame.h"
#include "engine/net/WebSocket.h"
#include "tests/engine/net/ScriptedServer.h"

namespace Qel {
namespace {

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
  const ScriptedServer server([&](Peer& peer) {
    const bool asFrames = size % 4 != 0;
    asFrames ? peer.AcceptWebSocket() : peer.ReadRequest();
    peer.Write(AsText({data, size}));
  });
  const Task<> receiving = ReceiveAll("ws://" + server.Address());
  while (!receiving.IsDone()) Frame::Run(0);
  receiving.Result();
  Frame::Shutdown();
  return 0;
}
