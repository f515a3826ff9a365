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
  constexpr int32_t FarBehind = 30;    // 1.5 seconds, which a healthy line never takes to answer
  constexpr int32_t LongSilence = 20;  // a second, in which a client sends many updates
  const bool wasInterrupted = heardFrame > 0 && frame - heardFrame >= LongSilence;
  if (isHeard) heardFrame = frame;
  const int32_t behind = firstFrame == 0 ? 0 : frame - std::max(acknowledgedFrame, firstFrame);
  int32_t mostSkipped = std::min(behind / 4, FarBehind);
  if (wasInterrupted) mostSkipped = isHeard ? 0 : 2;  // play goes on as soon as the line is back
  const bool shouldSkip = behind > FarBehind && skipped < mostSkipped;
  skipped = shouldSkip ? skipped + 1 : 0;
  return shouldSkip;
}

bool SnapshotSender::Acknowledge(int32_t frame) {
  const bool isForgotten = frame >= firstFrame && frame < sent.OldestFrame();
  if (!isForgotten && !sent.Find(frame)) return false;
  acknowledgedFrame = std::max(acknowledgedFrame, frame);
  return true;
}

}  // namespace Qel::Packet
