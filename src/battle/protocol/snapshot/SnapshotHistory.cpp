#include "battle/protocol/snapshot/SnapshotHistory.h"

#include <algorithm>

namespace Qel::Packet {

SnapshotHistory::SnapshotHistory(size_t size) : ring(std::max<size_t>(size, 1)) {}

void SnapshotHistory::Add(Shared<WorldSnapshot> snapshot) {
  if (count == 0 || snapshot->frame != NewestFrame()) {
    newest = (newest + 1) % ring.size();
    count = std::min(count + 1, ring.size());
  }
  ring[newest] = std::move(snapshot);
}

Shared<WorldSnapshot> SnapshotHistory::Find(int32_t frame) const {
  // What is asked for is nearly always among the newest.
  for (size_t age = 0; age < count; ++age) {
    const Shared<WorldSnapshot>& kept = ring[SlotOf(age)];
    if (kept->frame == frame) return kept;
  }
  return {};
}

}  // namespace Qel::Packet
