#pragma once

#include <optional>

#include "audio/SoundData.h"
#include "engine/sound/AudioSource.h"

namespace Qel {

// One slot of music: the piece that plays, its fade, and the piece that is to follow. The newest request wins.
// SoundManager owns it.
class BgmPlayer : public Object {
 public:
  struct Request {
    SoundDataBgm data;
    float fadeInSec = 0;
    float startTimeSec = 0;
    bool isForcePlay = false;  // whatever the priority of the piece that plays
  };

  explicit BgmPlayer(Ref<AudioSource> source) : source(source) {}

  // Replaces the piece as soon as the new one is loaded. The piece that plays goes on, even if it was fading out.
  void Play(const Request& request);
  // Fades the piece out first.
  void Change(const Request& request, float fadeOutSec);
  void Stop(float fadeOutSec);
  void Seek(double seconds);
  void SetPaused(bool paused);
  void SetMasterVolume(float volume);
  void Step(float seconds);

  bool IsPlaying() const { return source->IsPlaying(); }
  const std::string& FilePath() const { return piece.filePath; }
  double PlayheadTime() const { return source->PositionSeconds(); }

 private:
  bool HasPiece() const { return source->IsPlaying() || source->IsPaused(); }
  bool Holds(const SoundDataBgm& data) const { return HasPiece() && piece.filePath == data.filePath; }
  void DropRequests();
  Task<> PlayWhenLoaded(Request request);
  void FadeTo(float target, float seconds);

  const Ref<AudioSource> source;
  SoundDataBgm piece;
  Task<> loading;
  std::string loadingPath;
  std::optional<Request> afterFadeOut;
  float masterVolume = 1;
  float fade = 1;
  float fadeTarget = 1;
  float fadeSpeed = 0;  // a second
  bool isPaused = false;
};

}  // namespace Qel
