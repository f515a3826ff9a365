#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/object/Ref.h"
#include "engine/sound/detail/MixingDesk.h"

namespace Qel {
class AudioSource;
}

namespace Qel::Detail {

// The main thread's side of the desk: which source has which voice, and the waveforms that the desk may still read.
// The Mixer owns it.
class VoiceTable {
 public:
  explicit VoiceTable(MixingDesk& desk) : desk(desk) {}

  // Nothing if all voices are taken.
  std::optional<size_t> Claim(Ref<AudioSource> source, std::shared_ptr<const Waveform> waveform);
  void Release(size_t voice);
  // Makes the voice begin with its order anew.
  void Restart(size_t voice) { orders.voices[voice].sound = ++lastSound; }

  VoiceOrder& OrderOf(size_t voice) { return orders.voices[voice]; }
  // These two come from the same block, and stay as they are until the next Receive.
  Progress ProgressOf(size_t voice) const;
  int64_t Clock() const { return desk.reports.Received().clock; }

  std::span<DuckingOrder> Duckings() { return orders.duckings; }

  // Asks each source for its present values, and posts them.
  void Send();
  // Takes the newest report, and stops the sources whose sound has ended.
  void Receive();

 private:
  struct Holder {
    Ref<AudioSource> source;
    std::shared_ptr<const Waveform> waveform;
  };
  struct Retired {
    std::shared_ptr<const Waveform> waveform;
    uint64_t serial = 0;  // of the first orders without it
  };

  MixingDesk& desk;
  Orders orders;
  std::array<Holder, MaxVoices> holders;
  std::vector<Retired> retired;
  uint64_t lastSound = 0;
  bool hasRunOut = false;
};

}  // namespace Qel::Detail
