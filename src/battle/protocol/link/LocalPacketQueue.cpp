#include "battle/protocol/link/LocalPacketQueue.h"

#include <utility>

namespace Qel::Packet {

void LocalPacketQueue::Add(ByteView frame) {
  waiting.bytes.insert(waiting.bytes.end(), frame.begin(), frame.end());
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
