/*
 * Runs the WebSocket client against a scripted server that speaks in hand-built frames. A test
 * gives Connect a script, which runs once the handshake is done and reads and writes frames, while
 * the test awaits the messages that the socket makes of them. With Report as the script, the
 * client's own frames come back as messages, so what it sent can be checked through Receive.
 */
#include "engine/net/Trust.h"
#include "engine/net/WebSocket.h"
#include "tests/engine/net/NetTest.h"

namespace Qel {
namespace {

using namespace std::string_literals;
using Message = WebSocket::Message;

// A frame of less than 126 bytes. `kind` is 1 for text, 2 binary, 8 close, 9 ping; 0x80 marks a message's last.
std::string FrameOf(uint8_t kind, const std::string& content) {
  return std::string{static_cast<char>(kind), static_cast<char>(content.size())} + content;
}

// Sends back each frame of the client, its first byte included, as a binary message.
void Report(Peer& peer) {
  for (;;) peer.Write(FrameOf(0x82, peer.ReadFrame()));
}

class WebSocketTest : public NetTest {
 protected:
  void Connect(ScriptedServer::Script afterHandshake, WebSocket::Options options = {}) {
    // Lets go of the old socket before emplace destroys the server it is connected to.
    socket.Reset();
    server.emplace([afterHandshake](Peer& peer) {
      peer.AcceptWebSocket();
      afterHandshake(peer);
    });
    options.url = "ws://" + server->Address();
    socket = Await(WebSocket::Connect(options));
  }

  std::string Next(Message::Kind kind = Message::Kind::Binary) {
    const Message message = Await(socket->Receive());
    EXPECT_EQ(message.kind, kind);
    return std::string(AsText(message.bytes));
  }

  std::optional<ScriptedServer> server;
  Own<WebSocket> socket;
};

TEST_F(WebSocketTest, JoinsFragmentsAnswersPingsAndTellsWhyTheServerLeft) {
  Connect([](Peer& peer) {
    // 0x02 opens a binary message without ending it, the ping comes between its fragments, and
    // 0x80 ends it.
    peer.Write(FrameOf(0x02, "a") + FrameOf(0x89, "ping") + FrameOf(0x00, "b") + FrameOf(0x80, "c"));
    peer.Write(FrameOf(0x81, peer.ReadFrame() == "\x8aping" ? "answered" : "not answered"));
    // The first two bytes are the close status, 0x03e8 or 1000; the test expects only the text
    // after them.
    peer.Write(FrameOf(0x88, "\x03\xe8why"));
  });
  EXPECT_EQ(Next(), "abc");
  EXPECT_EQ(Next(Message::Kind::Text), "answered");
  EXPECT_EQ(Next(Message::Kind::Close), "why");
}

TEST_F(WebSocketTest, SendsInOrderAndPings) {
  Connect(&Report, {.pingSeconds = 600});
  const Task<> abandoned = socket->Send(ToBytes("x"));
  socket->Send(ToBytes("y")).Ignore();
  socket->Send(ToBytes("z")).Ignore();
  // Cancelling the task must not pull its frame out of the queue: x still arrives, and first.
  abandoned.Cancel();
  for (const char* frame : {"\x82x", "\x82y", "\x82z"}) EXPECT_EQ(Next(), frame);
  RunFrames(1, 600);
  EXPECT_EQ(Next(), "\x89");
}

TEST_F(WebSocketTest, SaysGoodbyeWhileAReceiveWaits) {
  Connect([](Peer& peer) {
    if (peer.ReadFrame() == "\x88\x03\xe8so long") peer.Write(FrameOf(0x88, "\x03\xe8"));
  });
  const Task<Message> receiving = socket->Receive();
  const Task<> closing = socket->Close("so long");
  EXPECT_EQ(FailureOf(socket->Close("twice")), std::nullopt);
  EXPECT_EQ(FailureOf(closing), std::nullopt);
  FailureOf(receiving);
}

TEST_F(WebSocketTest, LettingGoCancelsWhatWaits) {
  Connect(&Report);
  const Task<Message> receiving = socket->Receive();
  socket->Send({}).Ignore();
  const Task<> queued = socket->Send({});
  socket.Reset();
  // Read without running a frame in between, so the receive must be cancelled by the time Reset
  // returns.
  EXPECT_THROW(receiving.Result(), Cancelled);
  EXPECT_THROW(Await(queued), Cancelled);
  RunUntil([&] { return server->ConnectionsEnded() == 1; });
}

TEST_F(WebSocketTest, TellsHowAMessageIsBad) {
  // The first announces nine bytes and sends four. The second gives its length in 64 bits,
  // 0x40000000 or 1 GiB. In the third, 0xff is not valid UTF-8, which a text message must be.
  const std::pair<std::string, Kind> cases[] = {
      {"\x82\x09half", Kind::Interrupted},
      {"\x82\x7f\0\0\0\0\x40\0\0\0"s, Kind::TooLarge},
      {FrameOf(0x81, "\xff"), Kind::Malformed},
      {FrameOf(0x80, "continues nothing"), Kind::Malformed},
  };
  for (const auto& [bytes, kind] : cases) {
    Connect([bytes, kind](Peer& peer) {
      peer.Write(bytes);
      // An open connection makes sure that the failure comes from the bytes and not from the
      // server hanging up.
      if (kind != Kind::Interrupted) peer.KeepSilent();
    });
    EXPECT_EQ(FailureOf(socket->Receive()), kind) << testing::PrintToString(bytes);
  }
}

TEST_F(WebSocketTest, FailsWhenTheServerRefuses) {
  server.emplace([](Peer& peer) { peer.Answer(peer.ReadRequest(), "401 Unauthorized"); });
  EXPECT_EQ(FailureOf(WebSocket::Connect({.url = "ws://" + server->Address()})), Kind::Malformed);
}

TEST_F(WebSocketTest, SpeaksOverTlsWithItsHeaders) {
  const TestCertificate certificate("IP:127.0.0.1");
  server.emplace(
      [](Peer& peer) {
        if (peer.AcceptWebSocket().find("userId: 7\r\n") != std::string::npos) Report(peer);
      },
      &certificate);
  const WebSocket::Options options{.url = "wss://" + server->Address(), .headers = {{{"userId", "7"}}}};
  EXPECT_EQ(FailureOf(WebSocket::Connect(options)), Kind::Untrusted);

  SetExtraRoot(certificate.Pem());
  socket = Await(WebSocket::Connect(options));
  Await(socket->Send(ToBytes("x")));
  EXPECT_EQ(Next(), "\x82x");
}

}  // namespace
}  // namespace Qel
