#pragma once

#include "audio/SoundData.h"
#include "engine/sound/AudioSource.h"

namespace Qel {

// A loaded piece of music and its loop points. "Unscaled" lengths are in seconds of the clip. "Shifted" lengths are
// the seconds that playback takes at the piece's pitch.
class IntroLoopBgmAudio {
 public:
  // Loop points beyond the clip's end are moved to its end.
  void SetValues(AssetRef<AudioClip> clip, const SoundDataBgm& data);
  void UnloadResourcesAndReset() { *this = {}; }

  const AssetRef<AudioClip>& Clip() const { return audioClip; }
  float Pitch() const { return pitch; }
  bool IsLoopAudio() const { return isLoopWholeAudio || UnscaledLoopLength() > 0; }
  double UnscaledClipLength() const { return clipLength; }
  double UnscaledIntroLength() const { return introEndTimeSec; }
  double UnscaledLoopLength() const { return loopEndTimeSec - introEndTimeSec; }
  double ShiftedClipLength() const { return UnscaledClipLength() / pitch; }
  double ShiftedIntroLength() const { return UnscaledIntroLength() / pitch; }
  double ShiftedLoopLength() const { return UnscaledLoopLength() / pitch; }

 private:
  AssetRef<AudioClip> audioClip;
  double clipLength = 0;
  bool isLoopWholeAudio = true;
  float pitch = 1;
  double introEndTimeSec = 0;
  double loopEndTimeSec = 0;
};

// Plays one piece of music: the intro once, then the loop without end. The mixer repeats the loop itself, so one source
// is enough, and a slow frame cannot cause a gap. BgmPlayer owns it.
class IntroLoopBgmControl {
 public:
  enum class State : uint8_t { Stop, Playing, Pausing };

  explicit IntroLoopBgmControl(Ref<AudioSource> source) : mainAudioSource(source) {}

  // Starts `bgmAudio` at this time of the clip. A time beyond the loop's end wraps around within the loop.
  void Play(double unscaledStartTime);
  void Stop() { mainAudioSource->Stop(); }
  // Pause does nothing unless the piece plays, and Resume does nothing unless it is paused.
  void Pause();
  void Resume();
  // Stops, and frees the clip.
  void UnloadResources();
  void ApplyVolume(float volume) { mainAudioSource->volume = volume; }
  void ApplyMixer(SoundDefine::Mixer mixer) { mainAudioSource->bus = BusName(mixer); }

  // A piece that does not loop reaches Stop by itself.
  State GetState() const;
  bool IsPlaying() const { return mainAudioSource->IsPlaying(); }
  bool IsPausing() const { return mainAudioSource->IsPaused(); }
  bool IsPausingOnIntro() const { return IsPausing() && GetCurrentPlayheadTime() < bgmAudio.UnscaledIntroLength(); }
  // The seconds since playback began, without pauses. 0 when stopped.
  double GetPlayedTimeOnAudioSystem() const;
  // In seconds of the clip. 0 when stopped.
  double GetCurrentPlayheadTime() const { return mainAudioSource->PositionSeconds(); }

  IntroLoopBgmAudio bgmAudio;

 private:
  static double GetStartableDspTimeFromNow();

  const Ref<AudioSource> mainAudioSource;
  // "Dsp time" is the time of Mixer::Now.
  double playAtDspTime = 0;
  double pauseAtDspTime = 0;
  double pauseTimeTotal = 0;
};

}  // namespace Qel
