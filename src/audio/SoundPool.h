#pragma once

#include <optional>
#include <vector>

#include "audio/SoundClips.h"
#include "audio/SoundData.h"
#include "engine/sound/AudioSource.h"

namespace Qel {

// A fixed number of slots that play sound effects or voices. A slot is busy from the request until its sound ends,
// including the time in which the clip loads. SoundManager owns one pool for effects and one for voices.
//
// A handle identifies a sound. It combines the slot's index with the number of sounds that the slot has played, so an
// old handle never stops or moves a later sound. Every function accepts any number as a handle.
class SoundPool : public Object {
 public:
  static constexpr int MaxSlots = 256;

  struct Request {
    SoundOptions options;
    const std::string& file;  // the take of the sound
    float pitch = 1;
    const Rolloff* rolloff = nullptr;
    double startTime = 0;  // on the mixer's clock; 0 is at once
  };

  SoundPool(const std::vector<Ref<AudioSource>>& sources, Ref<SoundClips> clips);

  // Uses the first free slot. If all are busy, replaces the sound of the lowest priority, unless that priority is
  // higher than the new sound's.
  std::optional<int> Play(const SoundData3DBase& data, const Request& request);
  void Stop(int handle);
  void Stop(std::string_view filePath);
  void StopAll();
  int Size() const { return static_cast<int>(slots.size()); }
  void SetMasterVolume(float volume);
  // While it is silent, sounds go on unheard, and end in time.
  void SetSilent(bool silent);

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
  void ApplyVolumes();
  float VolumeOf(const SoundData& data) const { return isSilent ? 0 : data.volume * masterVolume; }
  Task<> PlayWhenLoaded(Ref<AudioSource> source, std::string filePath, double startTime);

  std::vector<Slot> slots;
  const Ref<SoundClips> clips;
  float masterVolume = 1;
  bool isSilent = false;
  bool hasReportedFull = false;
};

}  // namespace Qel
