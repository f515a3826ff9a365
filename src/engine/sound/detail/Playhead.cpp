/*
 * Resamples one waveform and adds it to a bus. An order comes in through the constructor or
 * Follow; AddTo then goes through the wait, the passes and the ramps, and keeps its place for the
 * next block. The waveform is only pointed to, so it must outlive each playhead that runs on it,
 * fading copies included.
 */
#include "engine/sound/detail/Playhead.h"

namespace Qel::Detail {
namespace {

constexpr size_t GainRampFrames = MixRate * 10 / 1000;
constexpr size_t FadeFrames = MixRate * 3 / 1000;
constexpr float SampleScale = 1.0f / 32768;

}  // namespace

Playhead::Playhead(const VoiceOrder& order, int64_t clock)
    : order(order), progress(order.Beginning(clock)), gains(order.gains) {}

void Playhead::Follow(const VoiceOrder& newer) {
  const bool resumes = order.isPaused && !newer.isPaused;
  if (!hasSounded) {
    gains = newer.gains;  // a start is never ramped
  } else if (resumes) {
    // The pause has faded out through a copy, so the sound comes back from silence.
    gains = {};
    RampTo(newer.gains, FadeFrames);
  } else if (newer.gains != order.gains) {
    // Compared with the old target, not with the present gains, so an unchanged order doesn't
    // restart a ramp.
    RampTo(newer.gains, GainRampFrames);
  }
  order = newer;
  // The voice may have jumped back before the order came: with a lastPass of 0 and in pass 1, it
  // ends now.
  if (progress.pass > order.lastPass) progress.hasEnded = true;
}

Playhead Playhead::FadingCopy() const {
  Playhead copy = *this;
  copy.RampTo({}, FadeFrames);
  copy.endsWithRamp = true;
  return copy;
}

void Playhead::RampTo(const Gains& target, size_t frames) {
  slope = (target - gains) / static_cast<float>(frames);
  rampLeft = frames;
}

// The block is split into runs that contain no start, loop point or end of a ramp.
void Playhead::AddTo(std::span<Vec2> block) {
  // A wait of 100 leaves the first 100 frames of the block alone, and 412 of 512 to fill.
  const size_t waited = std::min<size_t>(progress.wait, block.size());
  progress.wait -= static_cast<int64_t>(waited);
  block = block.subspan(waited);
  while (!block.empty() && !progress.hasEnded) {
    // Rounded up, to the first step that reaches `end`: 10 frames at a step of 1.5 take 7.
    size_t frames = std::min<size_t>(block.size(), (order.end - progress.position + order.step - 1) / order.step);
    if (rampLeft > 0) frames = std::min(frames, rampLeft);
    if (order.waveform->channels == 1) {
      AddRun<1>(block.first(frames));
    } else {
      AddRun<2>(block.first(frames));
    }
    hasSounded = true;
    block = block.subspan(frames);
    if (rampLeft > 0) AdvanceRamp(frames);
    if (progress.position >= order.end) EndPass();
  }
}

void Playhead::AdvanceRamp(size_t frames) {
  rampLeft -= frames;
  if (rampLeft > 0) return;
  // Sets the exact target, without the rounding errors of the many additions.
  gains = order.gains;
  slope = {};
  if (endsWithRamp) progress.hasEnded = true;
}

void Playhead::EndPass() {
  if (progress.pass >= order.lastPass) {
    progress.hasEnded = true;
    return;
  }
  // Keeps the overshoot, so the loop stays in time: with a loop from 40 to 100, 100.5 becomes
  // 40.5. The remainder also covers a step longer than the loop.
  progress.position = order.loopStart + (progress.position - order.end) % (order.end - order.loopStart);
  ++progress.pass;
}

// Interpolates linearly between neighbouring frames. AddTo sees to it that each position read lies
// before `end`.
template <int Channels>
void Playhead::AddRun(std::span<Vec2> run) {
  const int16_t* const samples = order.waveform->samples.data();
  const auto frameAt = [samples](size_t index) {
    return Vec2(samples[index * Channels], samples[index * Channels + Channels - 1]);
  };
  const size_t last = (order.end >> PhaseBits) - 1;
  // The last frame blends into the start of the loop if another pass follows, or else into itself,
  // so nothing is read beyond the end.
  const size_t afterLast = progress.pass < order.lastPass ? order.loopStart >> PhaseBits : last;

  // Copy to locals, or the compiler would reload them after each write to the block.
  const Phase step = order.step;
  const Gains change = slope;
  Phase position = progress.position;
  Gains present = gains;
  for (Vec2& output : run) {
    const size_t index = position >> PhaseBits;
    // The cast drops the whole frames: 2.25 has index 2 and fraction 0.25.
    const float fraction = static_cast<float>(static_cast<uint32_t>(position)) / PhaseOfFrame;
    const Vec2 from = frameAt(index);
    const Vec2 to = frameAt(index == last ? afterLast : index + 1);
    const Vec2 input = (from + (to - from) * fraction) * SampleScale;
    output += Vec2(present.x, present.y) * input.x + Vec2(present.z, present.w) * input.y;
    present += change;
    position += step;
  }
  progress.position = position;
  gains = present;
}

}  // namespace Qel::Detail
