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
  awaitsAnswer = isSilent && diff.delta.bytes.size() > 3000;
  return &diff;
}

bool SnapshotSender::ShouldSkip(int32_t frame, Clock::time_point now) {
  const Clock::duration quickest = std::ranges::min(lastFrames, {}, &Frame::delay).delay;
  const int32_t unanswered = sent.NewestFrame() - std::max(acknowledgedFrame, firstFrame);
  // The server was held up, or a viewer's snapshots were held back: everything has arrived meanwhile, or is lost.
  const bool wasPaused = now - lastFrames[(frame - 1) % FramesIn5Seconds].time > 300ms;
  const bool isTimeKept = frame - acknowledgedFrame < FramesIn5Seconds;
  const Clock::duration newestDelay = isTimeKept ? now - lastFrames[acknowledgedFrame % FramesIn5Seconds].time : 5s;
  if (unanswered == 0 || wasPaused) {
    delay = quickest;  // nothing is on its way, so nothing queues
    answerDue = now + std::min<Clock::duration>(quickest, 1s);
  } else if (isAnswered) {
    delay = newestDelay;
    answerDue = now;
  }
  // A late answer doesn't make the quickest any younger, even if nothing is on its way any more.
  const bool isConfirmed = std::exchange(isAnswered, false) && newestDelay < delay + 200ms;
  lastFrames[frame % FramesIn5Seconds] = {now, isConfirmed ? delay : Frame().delay};

  const Clock::duration queue = delay - quickest;
  // A queue has to drain: after 5 seconds without a quick answer, a full one would count as none.
  hasQueue = queue > (hasQueue ? 100ms : 220ms);
  int64_t toSkip = hasQueue ? std::max<int64_t>(3, queue / 80ms) : 0;
  // A line with a short buffer loses datagrams instead of delaying them, so answers don't come late but not at all.
  const Clock::duration silence = now - answerDue;
  isSilent = silence > 350ms || !sent.Find(acknowledgedFrame);
  if (isSilent) toSkip = std::max<int64_t>(toSkip, awaitsAnswer ? std::max(30, unanswered) : 1 + silence / 350ms);
  const bool shouldSkip = skipped < toSkip;
  skipped = shouldSkip ? skipped + 1 : 0;
  return shouldSkip;
}

bool SnapshotSender::Acknowledge(int32_t frame) {
  const bool isForgotten = frame >= firstFrame && frame < sent.OldestFrame();
  if (!isForgotten && !sent.Find(frame)) return false;
  if (frame <= acknowledgedFrame) return true;
  acknowledgedFrame = frame;
  if (isForgotten) return true;  // it is no baseline any more, so it ends no silence
  isAnswered = true;
  awaitsAnswer = false;
  return true;
}

}  // namespace Qel::Packet
