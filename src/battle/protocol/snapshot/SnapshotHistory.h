#pragma once

#include "battle/protocol/records/WorldSnapshot.h"

namespace Qel::Packet {

// The newest snapshots that one connection has sent or rebuilt: the baselines that a diff can name.
class SnapshotHistory {
 public:
  // It keeps one at least.
  explicit SnapshotHistory(size_t size);

  // Its frame is above the newest, or replaces that.
  void Add(Shared<WorldSnapshot> snapshot);
  // Absent if it doesn't hold that frame.
  Shared<WorldSnapshot> Find(int32_t frame) const;
  // Both are 0 while it is empty.
  int32_t OldestFrame() const { return snapshots.empty() ? 0 : snapshots.front()->frame; }
  int32_t NewestFrame() const { return snapshots.empty() ? 0 : snapshots.back()->frame; }

 private:
  size_t size;
  std::vector<Shared<WorldSnapshot>> snapshots;  // oldest first
};

}  // namespace Qel::Packet
