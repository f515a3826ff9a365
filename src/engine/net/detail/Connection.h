#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>

#include <boost/system/error_code.hpp>

#include "engine/base/Bytes.h"
#include "engine/net/Url.h"
#include "engine/object/Own.h"
#include "engine/task/Task.h"

namespace Qel {

// A stream of bytes to a server, plain or over TLS; whoever speaks on it owns it, and letting go closes it. One read
// and one write may be under way at a time. Tasks fail with NetError.
class Connection : public Object {
 public:
  struct Chunk {
    ByteView bytes;  // until the next read; empty at the end
    bool endedInOrder = false;
  };
  using Done = std::function<void(boost::system::error_code, size_t)>;

  static Task<Own<Connection>> Open(Url url);

  Task<Chunk> Read();
  Task<> Write(Bytes bytes);

  // For a protocol that brings its own buffers: `done` must keep them alive. It is never called within the call.
  void StartRead(std::span<uint8_t> buffer, Done done);
  void StartWrite(Bytes bytes, Done done);

  // Whether the server has neither closed it nor sent anything.
  bool IsQuiet() const;

 private:
  struct Socket;

  Task<> Connect(Url url);
  Task<> Secure(std::string host);
  void OnDestroy() override;

  std::shared_ptr<Socket> socket;  // shared with the operations under way
};

}  // namespace Qel
