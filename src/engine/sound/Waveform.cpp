/*
 * Throws at the first rule that a waveform breaks. The channels are checked first, because
 * FrameCount divides by them.
 */
#include "engine/sound/Waveform.h"

#include <fmt/format.h>

namespace Qel {

void Waveform::Check() const {
  if (channels < 1 || channels > MixChannels) {
    throw SoundError(fmt::format("a sound has one or two channels, not {}", channels));
  }
  if (rate < MinRate || rate > MaxRate) {
    throw SoundError(fmt::format("a rate of {} Hz is not between {} and {}", rate, MinRate, MaxRate));
  }
  // A lone sample in stereo is empty, too: 1 / 2 gives 0 frames.
  if (FrameCount() == 0) throw SoundError("the sound is empty");
  if (samples.size() > MaxSamples) throw SoundError("the sound is too long");
}

}  // namespace Qel
