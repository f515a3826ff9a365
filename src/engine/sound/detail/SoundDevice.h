#pragma once

#include <memory>

namespace Qel::Detail {

class MixingDesk;

// The system's sound output. While it plays, its own thread calls MixingDesk::Mix. It is the main thread's, and the
// Mixer owns it.
//
// Opening and closing may wait long for the sound server, so another thread does both. Where there is no device or it
// has vanished, that thread looks for a sound server until one has come.
class SoundDevice {
 public:
  // Waits for the first attempt, and logs its failure.
  explicit SoundDevice(MixingDesk& desk);
  // The desk may go after this. A device that can't be closed, as while it is suspended, is left behind.
  ~SoundDevice();
  SoundDevice(const SoundDevice&) = delete;
  SoundDevice& operator=(const SoundDevice&) = delete;

  // Lets a device that has opened begin to play, and gives up one that has vanished.
  void Update();
  // Changes in Update alone. While it is false, nothing but the main thread uses the desk.
  bool IsPlaying() const { return isPlaying; }

 private:
  struct Shared;

  const std::shared_ptr<Shared> shared;
  bool isPlaying = false;
};

}  // namespace Qel::Detail
