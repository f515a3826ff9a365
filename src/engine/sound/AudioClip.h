#pragma once

#include <memory>

#include "engine/object/Asset.h"
#include "engine/sound/Waveform.h"

namespace Qel {

// A sound in memory, from a .wav or .ogg file. It is decoded whole, on the pool, before its load answers.
class AudioClip : public Asset {
 public:
  // Throws SoundError for what the mixer can't play.
  explicit AudioClip(Waveform waveform);

  int64_t FrameCount() const { return static_cast<int64_t>(waveform->FrameCount()); }
  int Rate() const { return waveform->rate; }
  double Seconds() const { return static_cast<double>(FrameCount()) / Rate(); }
  // Shared, because the device may still read it when the clip has gone.
  const std::shared_ptr<const Waveform>& Data() const { return waveform; }

 private:
  const std::shared_ptr<const Waveform> waveform;
};

}  // namespace Qel
