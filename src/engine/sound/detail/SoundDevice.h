#pragma once

#include <cstdint>

namespace Qel::Detail {

class MixingDesk;

// The system's sound output. While it exists, its own thread calls MixingDesk::Mix. The Mixer owns it.
class SoundDevice {
 public:
  // Throws SoundError.
  explicit SoundDevice(MixingDesk& desk);
  ~SoundDevice();
  SoundDevice(const SoundDevice&) = delete;
  SoundDevice& operator=(const SoundDevice&) = delete;

  bool HasVanished() const;

 private:
  uint32_t id = 0;
};

}  // namespace Qel::Detail
