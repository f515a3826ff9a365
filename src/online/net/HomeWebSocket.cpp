/*
 * Keeps a push connection open while userId isn't 0. Init, and Tick while the channel is down,
 * start Open, which connects, raises OnConnect and then stays in Receive until the connection
 * ends; Receive hands binary messages to Dispatch. A lost connection goes through Drop and is
 * opened again by a later Tick, while Close says goodbye first. The state guards the order: Open
 * starts only from Closed, Drop acts only on Open, and ClearSocket leads back to Closed.
 */
#include "online/net/HomeWebSocket.h"

#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "online/net/HomeRequest.h"
#include "online/net/NetworkConfig.h"
#include "online/net/OsNetworkChecker.h"
#include "proto/home_push.pb.h"

namespace Qel {
namespace {

constexpr double ConnectSeconds = 2;
constexpr double SendSeconds = 1;
constexpr double CloseSeconds = 1;

// The server's reason for closing when the account has logged in on another device.
constexpr std::string_view MultipleLogin = "MULTIPLE_LOGIN";

}  // namespace

void HomeWebSocket::Init(int64_t userId) {
  this->userId = userId;
  heartbeatInterval = NetworkConfig::I()->websocketHeartbeatInterval;

  auto& onChangeVia = OsNetworkChecker::I()->OnChangeVia;
  // Removing first keeps a second Init from registering Drop twice. A change of network drops the
  // connection, and the next Tick opens a new one.
  onChangeVia.Remove(this);
  onChangeVia.Add(this, &HomeWebSocket::Drop);
  Open().Ignore();
}

Task<> HomeWebSocket::Open() {
  if (userId == 0 || state != State::Closed) co_return;
  state = State::Opening;
  connecting = WithTimeout(Connect(), ConnectSeconds);
  Outcome<Own<WebSocket>> connected = co_await Try(connecting);
  connecting = {};
  if (state != State::Opening) co_return;  // Close has cancelled it
  if (!connected) {
    Log::Debug("push channel: {}", Log::Describe(connected.failure));
    state = State::Closed;
    co_return;
  }

  socket = std::move(*connected.value);
  const Ref<WebSocket> opened = socket.Get();
  state = State::Open;
  Log::Info("push channel: open");
  OnConnect(true);
  co_await Receive(opened);
}

Task<Own<WebSocket>> HomeWebSocket::Connect() {
  WebSocket::Options options{.url = NetworkConfig::I()->WebSocketURI()};
  options.pingSeconds = NetworkConfig::I()->websocketHeartbeatInterval;
  options.headers.Add("userId", std::to_string(userId));
  if (const std::string cookies = HomeRequest::I()->GetCookies(); !cookies.empty()) {
    options.headers.Add("Cookie", cookies);
  }
  co_return co_await WebSocket::Connect(std::move(options));
}

// Once its connection is abandoned, this loop changes nothing, because another connection may be open by then.
Task<> HomeWebSocket::Receive(Ref<WebSocket> from) {
  using Kind = WebSocket::Message::Kind;
  while (from && IsOpen()) {
    const Outcome<WebSocket::Message> message = co_await Try(from->Receive());
    if (!from || !IsOpen()) co_return;

    if (!message) {
      Log::Debug("push channel: {}", Log::Describe(message.failure));
      Drop();
    } else if (message.value->kind == Kind::Close) {
      const bool isTakenOver = AsText(message.value->bytes) == MultipleLogin;
      // Cleared before Drop, so that its OnConnect listeners already see no user and Tick doesn't
      // open the channel again.
      if (isTakenOver) userId = 0;
      Drop();
      if (isTakenOver) OnLoginElsewhere();
    } else if (message.value->kind == Kind::Binary) {
      Dispatch(message.value->bytes);
    }
  }
}

void HomeWebSocket::Dispatch(ByteView bytes) {
  ::Push message;
  if (!message.ParseFromArray(bytes.data(), static_cast<int>(bytes.size()))) {
    Log::Debug("push channel: a message can't be read");
    return;
  }
  if (message.has_reheartbeat()) awaitsHeartbeatAnswer = false;
  push.Handle(message);
}

// An answer has to arrive before the tick after the heartbeat. With an interval of 10 and ticks of
// 1 second, counted from 0, the tenth tick sends, the eleventh drops the connection if no answer
// came, and the twelfth starts to open it again.
void HomeWebSocket::Tick(float timeElapsed) {
  if (userId == 0) return;
  if (!IsOpen()) {
    Open().Ignore();
  } else if (awaitsHeartbeatAnswer) {
    Drop();
  } else {
    timeSinceHeartbeat += timeElapsed;
    if (timeSinceHeartbeat >= static_cast<float>(heartbeatInterval)) SendHeartbeat();
  }
}

void HomeWebSocket::SendHeartbeat() {
  timeSinceHeartbeat = 0;
  // Set whether or not the send succeeds, so the next tick drops a dead connection.
  awaitsHeartbeatAnswer = true;
  ::Report report;
  report.mutable_heartbeat()->set_userid(userId);
  Send(report.SerializeAsString()).Ignore();
}

Task<bool> HomeWebSocket::SendBugReport(std::string message) {
  ::Report report;
  report.mutable_devbugreport()->set_report(std::move(message));
  return Send(report.SerializeAsString());
}

// The next heartbeat finds out whether the connection has failed.
Task<bool> HomeWebSocket::Send(std::string report) {
  if (!IsOpen()) co_return false;
  const Outcome<void> sent = co_await Try(WithTimeout(socket->Send(ToBytes(report)), SendSeconds));
  co_return bool(sent);
}

Task<> HomeWebSocket::Close(bool clearUserId) {
  if (clearUserId) userId = 0;
  // A second call during the goodbye gets the task already running, yet can still clear the user
  // id.
  if (state != State::Closing) closing = SayGoodbye();
  return closing;
}

Task<> HomeWebSocket::SayGoodbye() {
  state = State::Closing;
  // An Open that waits for this finds the state no longer Opening and leaves without storing a
  // socket.
  connecting.Cancel();
  OnConnect(false);
  // Waits at most one second, and a failed goodbye doesn't keep ClearSocket from running.
  if (socket) co_await Try(WithTimeout(socket->Close("close by client"), CloseSeconds));
  ClearSocket();
}

Task<> HomeWebSocket::Destroy() {
  if (const Ref<OsNetworkChecker> checker = OsNetworkChecker::I()) checker->OnChangeVia.Remove(this);
  return Close(/*clearUserId=*/true);
}

void HomeWebSocket::Drop() {
  if (!IsOpen()) return;
  // Cleared before the event, so that listeners find IsOpen() false.
  ClearSocket();
  Log::Info("push channel: lost");
  OnConnect(false);
}

void HomeWebSocket::ClearSocket() {
  state = State::Closed;
  awaitsHeartbeatAnswer = false;
  socket.Reset();
}

}  // namespace Qel
