#include "battle/protocol/link/LocalPacketQueue.h"

#include <utility>

#include "battle/protocol/stream/Format.h"

namespace Qel::Packet {

void LocalPacketQueue::Add(ByteView frame) {
  Append(waiting.bytes, frame);
  waiting.sizes.push_back(frame.size());
}

void LocalPacketQueue::Drain(const std::function<void(ByteView)>& receive) {
  Batch taken = std::exchange(waiting, std::move(spare));
  ByteView rest = taken.bytes;
  for (const size_t size : taken.sizes) {
    receive(rest.first(size));
    rest = rest.subspan(size);
  }
  taken.Clear();
  spare = std::move(taken);
}

}  // namespace Qel::Packet
