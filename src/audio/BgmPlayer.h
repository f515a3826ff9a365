#pragma once

#include <optional>

#include "audio/IntroLoopBgmControl.h"

namespace Qel {

// One music slot. It loads the requested piece, applies the priority rule and runs the fades. A new request cancels any
// earlier one that has not started yet. SoundManager owns it.
class BgmPlayer : public Object {
 public:
  struct Request {
    SoundDataBgm data;
    float fadeInSec = 0;
    float startTimeSec = 0;
    bool isForcePlay = false;  // ignores the priority of the current piece
  };

  explicit BgmPlayer(Ref<AudioSource> source) : control(source) {}

  // Replaces the piece as soon as the new one is loaded. A request for the current piece does not restart it, but
  // reverses its fade-out.
  void Play(const Request& request);
  // Fades the current piece out, then plays the new one.
  void Change(const Request& request, float fadeOutSec);
  void Stop(float fadeOutSec);
  void Seek(double seconds);
  void SetPaused(bool paused);
  void SetMasterVolume(float volume);
  void Step(float seconds);

  bool IsPlaying() const { return control.IsPlaying(); }
  // True while a piece plays or is paused.
  bool HasPiece() const { return control.GetState() != IntroLoopBgmControl::State::Stop; }
  const std::string& FilePath() const { return piece.filePath; }
  double ClipLength() const { return control.bgmAudio.UnscaledClipLength(); }
  double PlayheadTime() const { return control.GetCurrentPlayheadTime(); }

 private:
  bool Holds(const SoundDataBgm& data) const { return HasPiece() && piece.filePath == data.filePath; }
  // What a new piece must reach. A piece that fades out no longer counts, but its successor does.
  int32_t Priority() const;
  void DropRequests();
  Task<> PlayWhenLoaded(Request request);
  void FadeTo(float target, float seconds);

  IntroLoopBgmControl control;
  SoundDataBgm piece;
  Task<> loading;
  std::string loadingPath;
  std::optional<Request> afterFadeOut;
  float masterVolume = 1;
  float fade = 1;
  float fadeTarget = 1;
  float fadeSpeed = 0;  // per second
  bool isPaused = false;
};

}  // namespace Qel
