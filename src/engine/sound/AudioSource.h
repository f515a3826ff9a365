#pragma once

#include <optional>
#include <string>

#include "engine/scene/Component.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/Rolloff.h"

namespace Qel {

struct ListenerPose;
namespace Detail {
class VoiceTable;
}

// In seconds of the clip, cut to its length. What lies before `start` is an intro; what lies after `end` never plays.
struct LoopRegion {
  void Fields(FieldVisitor& f);

  double start = 0;
  double end = 0;
};

// Plays one clip at a time, from where its object stands. It has one of the mixer's voices from Play until the sound
// ends, is stopped, or the source is disabled. What is set during a frame is heard from that frame's FrameStage::Sound
// on.
class AudioSource : public Component {
 public:
  static constexpr float MinPitch = 0.01f;
  static constexpr float MaxPitch = 3;

  void Fields(FieldVisitor& f) override;

  // Both stop the current sound first, and start nothing if there is no clip or the source is disabled. A `fromSeconds`
  // beyond the end of a loop wraps around within the loop.
  void Play(double fromSeconds = 0) { PlayScheduled(0, fromSeconds); }
  // `mixerTime` is a time of Mixer::Now, and is kept to the output frame. One that has passed means at once.
  void PlayScheduled(double mixerTime, double fromSeconds = 0);
  void Stop();
  // A pause keeps the position, and puts off a start that is still waiting.
  void SetPaused(bool paused);

  // True from Play on, also while it waits for its start; false while it is paused.
  bool IsPlaying() const { return voice && !IsPaused(); }
  bool IsPaused() const;
  // In frames of the clip, at the moment that Mixer::Now tells; 0 once it has stopped or ended.
  int64_t Position() const;
  double PositionSeconds() const;
  // Does nothing once it has stopped or ended.
  void SetPosition(int64_t frame);
  // The mixer's time at which the present pass ends: a sound scheduled for then follows without a gap.
  double PassEndTime() const;

  // These two are read by Play.
  AssetRef<AudioClip> clip;
  std::optional<LoopRegion> loopRegion;  // none: the whole clip. An empty one: the whole clip, and never a loop

  bool loop = false;       // switched off while it plays, the present pass is the last
  float volume = 1;        // linear
  float pitch = 1;         // a factor of speed, held between MinPitch and MaxPitch
  float spatialBlend = 0;  // from 0, plain stereo, to 1, heard from where it stands
  Rolloff rolloff;
  std::string bus;  // one of MixerSettings::buses; any other leads straight to the output

 private:
  friend class Detail::VoiceTable;

  void OnDisable() override { Stop(); }
  void BeginAt(int64_t startFrame, int64_t clipFrame);
  void UpdateOrder(const ListenerPose& listener);
  Vec4 GainsFor(const ListenerPose& listener) const;

  std::optional<size_t> voice;
  bool canLoop = false;
};

}  // namespace Qel
