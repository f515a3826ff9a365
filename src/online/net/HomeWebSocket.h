#pragma once

#include <string>

#include "engine/net/WebSocket.h"
#include "engine/object/Service.h"
#include "online/net/HomePush.h"

namespace Qel {

// The push channel: one WebSocket to the home server for as long as a player is logged in. It checks the connection
// with heartbeats, and opens it again about once a second while it is down. Nothing here fails or reaches the
// player. It lives for the run.
class HomeWebSocket : public Service<HomeWebSocket> {
 public:
  // After the login: opens the channel for this user, and keeps it open.
  void Init(int64_t userId);
  // Unless `clearUserId`, the next tick opens it again.
  Task<> Close(bool clearUserId);
  // Closes it for good, and stops watching the network.
  Task<> Destroy();
  bool IsOpen() const { return state == State::Open; }

  // 0 while nobody is logged in.
  int64_t UserId() const { return userId; }
  HomePush& Push() { return push; }
  // Returns whether it went out.
  Task<bool> SendBugReport(std::string message);

  // NetworkConfig calls it about once a second.
  void Tick(float timeElapsed);

  Event<bool> OnConnect;     // false may come several times in a row
  Event<> OnLoginElsewhere;  // the channel then stays closed until the next Init

 private:
  enum class State { Closed, Opening, Open, Closing };

  Task<> Open();
  Task<Own<WebSocket>> Connect();
  Task<> Receive(Ref<WebSocket> from);
  void Dispatch(ByteView bytes);
  void SendHeartbeat();
  Task<bool> Send(std::string report);
  Task<> SayGoodbye();
  void Drop();
  void ClearSocket();
  void OnDestroy() override { ClearSocket(); }

  State state = State::Closed;
  int64_t userId = 0;  // 0: nobody, so the channel stays closed
  Task<Own<WebSocket>> connecting;
  Own<WebSocket> socket;
  Task<> closing;
  HomePush push;

  int heartbeatInterval = 0;  // seconds
  float timeSinceHeartbeat = 0;
  bool awaitsHeartbeatAnswer = false;
};

}  // namespace Qel
