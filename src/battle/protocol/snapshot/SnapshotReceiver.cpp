#include "battle/protocol/snapshot/SnapshotReceiver.h"

#include "battle/protocol/fields/Codec.h"

namespace Qel::Packet {

Shared<WorldSnapshot> SnapshotReceiver::Rebuild(const WorldSnapshotDiff& diff) {
  if (diff.frame < 1) throw PacketError("A diff names no frame");
  if (diff.frame < rebuilt.NewestFrame()) return {};
  Shared<WorldSnapshot> snapshot = rebuilt.Find(diff.baselineFrame);
  if (diff.baselineFrame >= 1 && !snapshot) return {};

  // Whatever the merge edits it copies first, so the baseline in the history stays as it is.
  BitReader reader(diff.delta, Numbers::NoNaN);
  MergeDelta(reader, snapshot);
  if (snapshot->frame != diff.frame) throw PacketError("A delta leads to another frame than its diff names");
  rebuilt.Add(snapshot);
  return snapshot;
}

}  // namespace Qel::Packet
