#pragma once

#include <cstdint>
#include <stdexcept>
#include <vector>

namespace Qel {

// What the mixer puts out: stereo, left first, at this many frames a second.
inline constexpr int MixRate = 48'000;
inline constexpr int MixChannels = 2;

// Thrown for sound data that is invalid.
struct SoundError : std::runtime_error {
  using runtime_error::runtime_error;
};

// A whole sound, decoded. A frame is one sample of each channel. A plain value, so any thread may hold one.
struct Waveform {
  static constexpr int MinRate = 4'000;
  static constexpr int MaxRate = 192'000;
  static constexpr size_t MaxSamples = size_t{15} * 60 * MixRate * MixChannels;  // a quarter of an hour, 173 MB

  // Throws SoundError unless the mixer can play it.
  void Check() const;
  size_t FrameCount() const { return samples.size() / channels; }

  int rate = MixRate;
  int channels = 1;
  std::vector<int16_t> samples;  // interleaved
};

}  // namespace Qel
