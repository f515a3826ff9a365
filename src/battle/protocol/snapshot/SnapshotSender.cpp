#include "battle/protocol/snapshot/SnapshotSender.h"

#include "battle/protocol/fields/Codec.h"

namespace Qel::Packet {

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
  return &diff;
}

bool SnapshotSender::ShouldSkip(int32_t frame, bool isHeard) {
  askedFrame = frame;
  const bool shouldSkip = skipped < std::min(FramesToSkip(isHeard), LongestWait);
  skipped = shouldSkip ? skipped + 1 : 0;
  return shouldSkip;
}

int32_t SnapshotSender::FramesToSkip(bool isHeard) {
  constexpr int32_t LongSilence = 20;  // a second, in which a client sends many updates
  const bool wasInterrupted = heardFrame > 0 && askedFrame - heardFrame >= LongSilence;
  if (isHeard) heardFrame = askedFrame;
  if (firstFrame == 0) return 0;
  if (acknowledgedFrame == 0) return LongestWait;

  // It rises by only one frame in 10 seconds, or a queue would soon be usual. It falls by one in a second, since
  // answers seem to come sooner when the server has paused.
  usualDelay += float(delay) < usualDelay ? -0.05f : 0.005f;
  const float lateness = float(delay) - usualDelay;
  const int32_t behind = askedFrame - acknowledgedFrame;
  const int32_t count = std::max(lateness > 5 ? int32_t(lateness / 2) : 0, behind > LongestWait ? behind / 4 : 0);
  if (!wasInterrupted) return count;
  return isHeard ? 0 : std::min(count, 2);  // play goes on as soon as the line is back
}

bool SnapshotSender::Acknowledge(int32_t frame) {
  const bool isForgotten = frame >= firstFrame && frame < sent.OldestFrame();
  if (!isForgotten && !sent.Find(frame)) return false;
  if (frame <= acknowledgedFrame) return true;
  delay = askedFrame - frame;
  if (acknowledgedFrame == 0) usualDelay = float(delay);
  acknowledgedFrame = frame;
  return true;
}

}  // namespace Qel::Packet
