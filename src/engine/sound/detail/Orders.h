#pragma once

#include <array>
#include <limits>

#include "engine/base/Math.h"
#include "engine/sound/Waveform.h"

// All that passes between the main thread and the one that mixes. Each side sends its whole state, not changes: so
// nothing can overflow or get lost, and what one frame has changed is heard together.
namespace Qel::Detail {

inline constexpr size_t MaxVoices = 128;
inline constexpr size_t MaxBuses = 8;  // the first is no bus of the settings: it takes what names none
inline constexpr size_t MaxDuckings = 16;

// A place in a waveform: frames, with 32 bits of fraction. Whole numbers, so that a loop never drifts.
using Phase = uint64_t;
inline constexpr int PhaseBits = 32;
inline constexpr Phase PhaseOfFrame = Phase{1} << PhaseBits;

// How much of the waveform's left channel goes to the left and to the right, then the same for its right channel.
using Gains = Vec4;

// How far a voice has come with a sound.
struct Progress {
  uint64_t sound = 0;  // tells this start from every other, so that news of an old sound can't end a new one
  int64_t wait = 0;    // output frames until it begins
  Phase position = 0;
  uint64_t pass = 0;  // how often it has jumped back
  bool hasEnded = false;
};

// What a voice is to play.
struct VoiceOrder {
  static constexpr uint64_t Endless = std::numeric_limits<uint64_t>::max();

  // The state of a voice that takes up this order when the clock shows `clock`.
  Progress Beginning(int64_t clock) const { return {sound, std::max<int64_t>(startFrame - clock, 0), startPosition}; }

  // These stay as they are for as long as `sound` does.
  uint64_t sound = 0;
  const Waveform* waveform = nullptr;  // null: silence
  int64_t startFrame = 0;
  Phase startPosition = 0;  // before `end`
  Phase loopStart = 0;      // before `end`
  Phase end = 0;

  // A pass number instead of a flag, because the voice may have looped once more than the main thread knew when it
  // ended the loop.
  uint64_t lastPass = Endless;
  Phase step = PhaseOfFrame;  // for each output frame
  Gains gains;
  size_t bus = 0;
  bool isPaused = false;
};

struct DuckingOrder {
  size_t speaker = 0;
  size_t yielder = 0;
  float decibels = 0;
  float attackFrames = 1;
  float releaseFrames = 1;
};

struct Orders {
  uint64_t serial = 0;
  std::array<VoiceOrder, MaxVoices> voices;
  std::array<DuckingOrder, MaxDuckings> duckings;
};

// The state at the end of one block.
struct Report {
  int64_t clock = 0;           // frames mixed so far
  uint64_t settledSerial = 0;  // no waveform is read any more that only earlier orders named
  std::array<Progress, MaxVoices> voices;
};

}  // namespace Qel::Detail
