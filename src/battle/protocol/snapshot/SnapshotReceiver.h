#pragma once

#include "battle/protocol/snapshot/SnapshotHistory.h"

namespace Qel::Packet {

// The client's side of the snapshots: it rebuilds each from a diff and a baseline. The ClientLink owns one.
class SnapshotReceiver {
 public:
  explicit SnapshotReceiver(size_t historySize) : rebuilt(historySize) {}

  // Absent for a diff that is older than the newest snapshot, or whose baseline is gone. Throws PacketError for a
  // damaged one. Only a diff that succeeds changes anything.
  Shared<WorldSnapshot> Rebuild(const WorldSnapshotDiff& diff);

  // Absent before the first.
  Shared<WorldSnapshot> Newest() const { return rebuilt.Find(rebuilt.NewestFrame()); }

 private:
  SnapshotHistory rebuilt;
};

}  // namespace Qel::Packet
