#include "battle/protocol/snapshot/SnapshotHistory.h"

#include <algorithm>

namespace Qel::Packet {

SnapshotHistory::SnapshotHistory(size_t size) : size(std::max<size_t>(size, 1)) {}

void SnapshotHistory::Add(Shared<WorldSnapshot> snapshot) {
  if (!snapshots.empty() && snapshot->frame == NewestFrame()) snapshots.pop_back();
  if (snapshots.size() == size) snapshots.erase(snapshots.begin());
  snapshots.push_back(std::move(snapshot));
}

Shared<WorldSnapshot> SnapshotHistory::Find(int32_t frame) const {
  // What is asked for is nearly always among the newest.
  const auto found =
      std::find_if(snapshots.rbegin(), snapshots.rend(), [&](const auto& kept) { return kept->frame == frame; });
  return found == snapshots.rend() ? Shared<WorldSnapshot>() : *found;
}

}  // namespace Qel::Packet
