#pragma once

#include <optional>
#include <vector>

#include "audio/SoundClips.h"
#include "audio/SoundData.h"
#include "engine/sound/AudioSource.h"

namespace Qel {

// The fixed slots on which sound effects, or voices, play. A slot is busy from the request on, while its clip loads,
// until its sound ends. SoundManager owns one pool for each of the two kinds.
//
// A sound is known by a handle that holds its slot's index and the count of sounds which that slot has had. So the
// handle of a sound that is over never stops or moves a later one, not even one of the same path. Every function
// accepts any number as a handle.
class SoundPool : public Object {
 public:
  static constexpr int MaxSlots = 256;

  struct Request {
    SoundOptions options;
    float pitch = 1;
    const Rolloff* rolloff = nullptr;
    double startTime = 0;  // on the mixer's clock; 0 is at once
  };

  SoundPool(const std::vector<Ref<AudioSource>>& sources, Ref<SoundClips> clips);

  // Takes the first free slot, else that of the least important sound that is not above this one.
  std::optional<int> Play(const SoundData3DBase& data, const Request& request);
  void Stop(int handle);
  void Stop(std::string_view filePath);
  void StopAll();
  void SetMasterVolume(float volume);

  // The source of a sound that loads or plays; null once the sound is over.
  AudioSource* SourceOf(int handle) const;
  bool IsPlaying(int handle, std::string_view filePath) const;
  bool IsPlaying(std::string_view filePath) const;

 private:
  struct Slot {
    bool IsBusy() const { return !loading.IsDone() || source->IsPlaying(); }
    void Stop();

    Ref<AudioSource> source;
    int handle = 0;
    SoundData data;
    Task<> loading;
  };

  Slot* ChooseSlot(int32_t priority);
  Task<> PlayWhenLoaded(Ref<AudioSource> source, std::string filePath, double startTime);

  std::vector<Slot> slots;
  const Ref<SoundClips> clips;
  float masterVolume = 1;
  bool hasReportedFull = false;
};

}  // namespace Qel
