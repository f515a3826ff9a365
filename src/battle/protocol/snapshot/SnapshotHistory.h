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
  int32_t OldestFrame() const { return count == 0 ? 0 : ring[SlotOf(count - 1)]->frame; }
  int32_t NewestFrame() const { return count == 0 ? 0 : ring[newest]->frame; }

 private:
  // The newest snapshot has the age 0.
  size_t SlotOf(size_t age) const { return age <= newest ? newest - age : newest + ring.size() - age; }

  std::vector<Shared<WorldSnapshot>> ring;
  size_t newest = 0;
  size_t count = 0;
};

}  // namespace Qel::Packet
