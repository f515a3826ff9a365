#pragma once

#include <span>

#include "engine/sound/detail/Orders.h"

namespace Qel::Detail {

// Reads one waveform as its order says, and adds it to a block. A value of the mixing thread.
class Playhead {
 public:
  Playhead() = default;
  Playhead(const VoiceOrder& order, int64_t clock);

  // Takes a newer order for the same sound. New gains are reached gradually.
  void Follow(const VoiceOrder& newer);
  // A copy that goes on for 3 ms while it falls silent: a wave that is cut off clicks.
  Playhead FadingCopy() const;
  void AddTo(std::span<Vec2> block);

  const Progress& State() const { return progress; }
  size_t Bus() const { return order.bus; }
  bool IsRunning() const { return order.waveform && !progress.hasEnded && !order.isPaused; }
  bool IsSounding() const { return IsRunning() && hasSounded; }

 private:
  void RampTo(const Gains& target, size_t frames);
  void AdvanceRamp(size_t frames);
  void EndPass();
  template <int Channels>
  void AddRun(std::span<Vec2> run);

  VoiceOrder order;
  Progress progress;
  Gains gains;
  Gains slope;
  size_t rampLeft = 0;
  bool hasSounded = false;
  bool endsWithRamp = false;
};

}  // namespace Qel::Detail
