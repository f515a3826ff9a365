#pragma once

#include <chrono>

#include "battle/protocol/snapshot/SnapshotHistory.h"
#include "battle/protocol/stream/BitWriter.h"

namespace Qel::Packet {

// The server's side of one connection's snapshots: it codes each against the newest that the client is known to
// hold, so a lost diff needs no repair. The ServerLink keeps one for each connection.
class SnapshotSender {
 public:
  using Clock = std::chrono::steady_clock;

  explicit SnapshotSender(size_t historySize) : sent(historySize), lastFrames(FramesIn5Seconds) {}

  // The diff to send, valid until the next call. A frame number stands for one content for ever: a frame that was
  // sent before goes again as it was then. An older one that was not sent, or is no longer in the history, gives null.
  const WorldSnapshotDiff* MakeDiff(const Shared<WorldSnapshot>& snapshot);
  // Whether not to send this frame, because the client's line is too slow for all snapshots. There, each would arrive
  // later than the one before, and the diffs would grow with the age of their baselines, until none arrived at all.
  // So what an answer takes longer than the quickest of the last 5 seconds counts as a queue, and the longer that is,
  // the fewer are sent. The same holds for the time in which no answer comes at all. During such a silence, each large
  // one is also followed by a wait for any newer answer, of 1.5 seconds or as long as the silence has lasted, whichever
  // is longer. Ask once for each frame.
  bool ShouldSkip(int32_t frame, Clock::time_point now);
  // False, and nothing changes, for a frame that was never sent, unless it is older than the history.
  bool Acknowledge(int32_t frame);

  int32_t AcknowledgedFrame() const { return acknowledgedFrame; }
  // Whether the last diff is a large one during a silence. Send it reliably: a slow line often loses some of its many
  // datagrams.
  bool AwaitsAnswer() const { return awaitsAnswer; }

 private:
  static constexpr int32_t FramesIn5Seconds = 100;
  struct Frame {
    Clock::time_point time;
    Clock::duration delay = std::chrono::hours(1);  // confirmed by an answer at that time; an hour if there was none
  };

  SnapshotHistory sent;
  int32_t firstFrame = 0;
  int32_t acknowledgedFrame = 0;
  bool isAnswered = false;        // since the last frame
  bool hasQueue = false;          // so fewer are sent
  bool isSilent = true;           // no answer comes, or the client has no baseline
  bool awaitsAnswer = false;      // a large one went during a silence
  int32_t skipped = 0;            // since the last that was sent
  std::vector<Frame> lastFrames;  // each at its number modulo the size
  Clock::duration delay = Frame().delay;
  Clock::time_point answerDue;  // when the next answer is expected
  BitWriter writer{NaNs::Zeroed};
  WorldSnapshotDiff diff;
};

}  // namespace Qel::Packet
