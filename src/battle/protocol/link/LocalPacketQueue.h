#pragma once

#include <functional>
#include <vector>

#include "engine/base/Bytes.h"

namespace Qel::Packet {

// Frames that wait in a Link: those that the other role in this process has sent, or second copies that are still to go
// out. Each is delivered once, in order. The buffers are used again, so it stops allocating.
class LocalPacketQueue {
 public:
  void Add(ByteView frame);
  // What is added meanwhile waits for the next call.
  void Drain(const std::function<void(ByteView)>& receive);
  void Clear() { waiting.Clear(); }

 private:
  // Frames laid end to end.
  struct Batch {
    Bytes bytes;
    std::vector<size_t> sizes;

    void Clear() {
      bytes.clear();
      sizes.clear();
    }
  };

  Batch waiting;
  Batch spare;
};

}  // namespace Qel::Packet
