#pragma once

#include "battle/protocol/snapshot/SnapshotHistory.h"
#include "battle/protocol/stream/BitWriter.h"

namespace Qel::Packet {

// The server's side of one connection's snapshots: it codes each against the newest that the client is known to
// hold, so a lost diff needs no repair. The ServerLink keeps one for each connection.
class SnapshotSender {
 public:
  explicit SnapshotSender(size_t historySize) : sent(historySize) {}

  // The diff to send, valid until the next call. A frame number stands for one content for ever: a frame that was
  // sent before goes again as it was then, and one older than the newest that wasn't gives null.
  const WorldSnapshotDiff* MakeDiff(const Shared<WorldSnapshot>& snapshot);
  // Whether not to send this frame, because the client's line is too slow for all snapshots. There, each would arrive
  // later than the one before, and the diffs would grow with the age of their baselines, until none arrived at all.
  // So the later the client answers, compared with its usual delay, the fewer it gets. The first one is whole, and the
  // second waits until the client has acknowledged it, for 1.5 seconds at most. Ask once for each frame. `isHeard`:
  // updates have come from the client since the last one. A line that has been silent for a while isn't slow but
  // interrupted, and play has to go on as soon as it is back.
  bool ShouldSkip(int32_t frame, bool isHeard);
  // False, and nothing changes, for a frame that was never sent.
  bool Acknowledge(int32_t frame);

  int32_t AcknowledgedFrame() const { return acknowledgedFrame; }

 private:
  static constexpr int32_t LongestWait = 30;  // 1.5 seconds

  // Before the next that is sent.
  int32_t FramesToSkip(bool isHeard);

  SnapshotHistory sent;
  int32_t firstFrame = 0;
  int32_t acknowledgedFrame = 0;
  int32_t askedFrame = 0;  // the newest that ShouldSkip was asked for
  int32_t heardFrame = 0;  // the newest at which the client was heard
  int32_t skipped = 0;     // since the last that was sent
  int32_t delay = 0;       // in frames, of the newest acknowledgement
  float usualDelay = 0;
  BitWriter writer{NaNs::Zeroed};
  WorldSnapshotDiff diff;
};

}  // namespace Qel::Packet
