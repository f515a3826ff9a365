#pragma once

#include <memory>
#include <string>

#include "engine/base/Bytes.h"
#include "engine/net/HttpHeaders.h"
#include "engine/net/NetError.h"
#include "engine/object/Own.h"
#include "engine/task/Gate.h"

namespace Qel {

class Connection;

// The client end of one WebSocket. The caller that connected owns it; destroying it drops the connection and cancels
// its pending tasks. Tasks complete in FrameStage::Poll, and fail with NetError. Use WithTimeout for a time limit.
class WebSocket : public Object {
 public:
  struct Options {
    std::string url;  // "ws" or "wss"
    HttpHeaders headers;
    double pingSeconds = 0;  // keeps routers from forgetting the connection; 0 is never
    size_t maxMessageSize = 16 << 20;
  };

  struct Message {
    enum class Kind { Text, Binary, Close };

    Kind kind;
    Bytes bytes;  // of a Close, the server's reason
  };

  static Task<Own<WebSocket>> Connect(Options options);

  // The next whole message; a Close is the last. One at a time. Pings are answered while it waits.
  Task<Message> Receive();
  // One binary message. Several go out in order.
  Task<> Send(Bytes bytes);
  // Sends a close frame with the normal status code, and waits for the server's close frame.
  Task<> Close(std::string reason);

 private:
  struct Protocol;

  Task<> Handshake(Options options);
  Task<> KeepPinging(double seconds);
  void OnDestroy() override;

  Own<Connection> connection;
  std::shared_ptr<Protocol> protocol;  // shared with the operations under way
  Gate sending;
  bool saidGoodbye = false;
};

}  // namespace Qel
