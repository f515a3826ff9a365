/*
 * Turns the newest orders into samples, block by block. Voices add to their buses, the loudness of
 * the buses decides the ducking, and the weighted sum goes through the limiter. Playheads, bus
 * gains, ducking depths and the limiter's gain carry over to the next block, so that no seam is
 * heard. One report follows at the end of each Mix.
 */
#include "engine/sound/detail/MixingDesk.h"

#include <algorithm>
#include <cmath>

namespace Qel::Detail {
namespace {

constexpr float SpeakingLevel = 0.01f;                      // -40 dB: a distant sound ducks nothing
constexpr float LimiterRecovery = 1.0f / (0.5f * MixRate);  // per sample frame: full recovery takes half a second

float Peak(const Vec2& frame) { return std::max(std::abs(frame.x), std::abs(frame.y)); }
float GainOfDecibels(float decibels) { return std::pow(10.0f, decibels / 20); }

}  // namespace

void MixingDesk::Mix(std::span<Vec2> output) {
  // Taken while the clock still shows the first frame of `output`: a start 100 frames later waits
  // for exactly 100.
  if (orders.Fetch()) TakeOrders();
  while (!output.empty()) {
    const size_t frames = std::min(output.size(), BlockFrames);
    MixBlock(output.first(frames));
    output = output.subspan(frames);
    report.clock += static_cast<int64_t>(frames);
  }
  PostReport();
}

void MixingDesk::TakeOrders() {
  for (size_t i = 0; i < MaxVoices; ++i) {
    const VoiceOrder& order = orders.Received().voices[i];
    auto& [playing, fading] = voices[i];
    const Playhead before = playing;
    // The number tells, not the waveform: the same clip started again is a new sound.
    const bool isNew = order.sound != playing.State().sound;
    if (isNew) {
      playing = Playhead(order, report.clock);
    } else {
      playing.Follow(order);
    }
    // Fades the state from before the order, since `playing` has been replaced or no longer runs.
    // There is one place for this, so a newer fade replaces an older one.
    if (before.IsSounding() && (isNew || !playing.IsRunning())) fading = before.FadingCopy();
  }
}

void MixingDesk::MixBlock(std::span<Vec2> output) {
  for (Bus& bus : buses) bus.isUsed = false;
  for (Voice& voice : voices) {
    AddToBus(voice.playing, output.size());
    AddToBus(voice.fading, output.size());
  }

  const BusGains targets = Duck(output.size());
  std::ranges::fill(output, Vec2());
  for (size_t index = 0; index < MaxBuses; ++index) {
    Bus& bus = buses[index];
    // Also done for an unused bus, so that its next ramp starts from the latest gain. The ramp
    // over the block avoids a step, which would click.
    const float from = std::exchange(bus.gain, targets[index]);
    if (!bus.isUsed) continue;
    const float slope = (bus.gain - from) / static_cast<float>(output.size());
    for (size_t i = 0; i < output.size(); ++i) output[i] += bus.block[i] * (from + slope * static_cast<float>(i));
  }
  Limit(output);
}

void MixingDesk::AddToBus(Playhead& playhead, size_t frames) {
  if (!playhead.IsRunning()) return;
  Bus& bus = buses[playhead.Bus()];
  const std::span block(bus.block.data(), frames);
  // The first voice of a block clears what the last one left.
  if (!std::exchange(bus.isUsed, true)) std::ranges::fill(block, Vec2());
  playhead.AddTo(block);
}

bool MixingDesk::Speaks(const Bus& bus, size_t frames) const {
  const auto isLoud = [](const Vec2& frame) { return Peak(frame) > SpeakingLevel; };
  return bus.isUsed && std::ranges::any_of(std::span(bus.block.data(), frames), isLoud);
}

MixingDesk::BusGains MixingDesk::Duck(size_t frames) {
  BusGains gains;
  gains.fill(1);
  for (size_t i = 0; i < MaxDuckings; ++i) {
    const DuckingOrder& ducking = orders.Received().duckings[i];
    if (ducking.decibels == 0) continue;
    // With 2400 attackFrames, a block of 512 adds 0.21 to the depth; of 12 decibels, that takes
    // off about 2.6.
    const float pace = Speaks(buses[ducking.speaker], frames) ? 1 / ducking.attackFrames : -1 / ducking.releaseFrames;
    float& depth = duckingDepths[i];
    depth = Clamp01(depth + pace * static_cast<float>(frames));
    // Multiplied, so the decibels of several duckings of one bus add up.
    gains[ducking.yielder] *= GainOfDecibels(-ducking.decibels * depth);
  }
  return gains;
}

// Lowers the level of a loud mix instead of clipping it. A mix within full scale is not changed.
void MixingDesk::Limit(std::span<Vec2> output) {
  for (Vec2& frame : output) {
    limiterGain = std::min(limiterGain + LimiterRecovery, 1.0f);
    // Falls at once, before the loud frame goes out: a peak of 2 halves the gain, which then
    // climbs back frame by frame.
    if (Peak(frame) * limiterGain > 1) limiterGain = 1 / Peak(frame);
    frame *= limiterGain;
  }
}

void MixingDesk::PostReport() {
  bool isAnyFading = false;
  for (size_t i = 0; i < MaxVoices; ++i) {
    report.voices[i] = voices[i].playing.State();
    isAnyFading = isAnyFading || voices[i].fading.IsRunning();
  }
  // A fading copy may still read a waveform that only an earlier order names. Until all have
  // ended, the old serial stays.
  if (!isAnyFading) report.settledSerial = orders.Received().serial;
  reports.Post(report);
}

}  // namespace Qel::Detail
