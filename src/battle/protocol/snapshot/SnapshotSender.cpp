#include "battle/protocol/snapshot/SnapshotSender.h"

#include "battle/protocol/fields/Codec.h"

namespace Qel::Packet {

using namespace std::chrono_literals;

const WorldSnapshotDiff* SnapshotSender::MakeDiff(const Shared<WorldSnapshot>& snapshot) {
  const bool isNew = snapshot->frame > sent.NewestFrame();
  const Shared<WorldSnapshot> current = isNew ? snapshot : sent.Find(snapshot->frame);
  if (!current) return nullptr;

  const Shared<WorldSnapshot> baseline = sent.Find(acknowledgedFrame);
  writer.Clear();
  WriteDelta(writer, baseline, current);
  writer.CopyTo(diff.delta);
  diff.baselineFrame = baseline.OrDefault().frame;
  diff.frame = current->frame;

  if (isNew) sent.Add(current);
  if (firstFrame == 0) firstFrame = current->frame;
  if (diff.baselineFrame == 0) wholeFrame = current->frame;
  return &diff;
}

bool SnapshotSender::ShouldSkip(int32_t frame, Clock::time_point now) {
  const Clock::duration quickest = std::ranges::min(lastFrames, {}, &Frame::delay).delay;
  const int32_t unanswered = sent.NewestFrame() - std::max(acknowledgedFrame, firstFrame);
  if (unanswered == 0) {
    delay = quickest;  // nothing is on its way, so nothing queues
  } else if (isAnswered) {
    delay = now - lastFrames[acknowledgedFrame % FramesIn5Seconds].time;
  }
  isAnswered = false;
  lastFrames[frame % FramesIn5Seconds] = {now, delay};

  const Clock::duration queue = delay - quickest;
  int64_t toSkip = queue > 250ms ? queue / 80ms : 0;
  // In a silence, the baseline has to stay in the history, and whole ones must not pile up.
  if (unanswered > 30) toSkip = std::max<int64_t>(toSkip, 2);
  if (wholeFrame > acknowledgedFrame) toSkip = std::max(30, unanswered / 4);
  const bool shouldSkip = skipped < toSkip;
  skipped = shouldSkip ? skipped + 1 : 0;
  return shouldSkip;
}

bool SnapshotSender::Acknowledge(int32_t frame) {
  const bool isForgotten = frame >= firstFrame && frame < sent.OldestFrame();
  if (!isForgotten && !sent.Find(frame)) return false;
  if (frame <= acknowledgedFrame) return true;
  acknowledgedFrame = frame;
  isAnswered = true;
  return true;
}

}  // namespace Qel::Packet
