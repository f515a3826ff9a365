#pragma once

#include "engine/object/OnceEvent.h"
#include "engine/scene/BoundEvent.h"
#include "engine/task/Source.h"
#include "engine/timeline/PlayableDirector.h"

namespace Qel {

// Plays a timeline for game code. It replaces the engine's clock and steps the director once a frame, at any speed and
// in either direction, and reports when playback ends. Without a director it does nothing.
//
//   co_await controller->PlayThrough();
//
// At the end, the director's wrap mode decides: None pauses there; Loop starts again; Hold stays, and reports the
// finish in every frame until it is stopped.
class PlayableDirectorController : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // In seconds; -1 without a director.
  float Duration() const { return playableDirector ? static_cast<float>(playableDirector->Duration()) : -1; }
  bool IsPlaying() const { return playableDirector && playableDirector->IsPlaying(); }

  // From the start, which is the timeline's end when `inverse` is set. Nothing is evaluated before the first frame.
  void PlayInit(bool immediateEvaluation = true);
  // Plays from the current time.
  void Play(bool immediateEvaluation = true);
  void Suspend();
  // Shows the last frame of a play, and pauses.
  void Stop();
  // Shows its first frame, and pauses.
  void StopInit();
  void SetTime(float time, bool immediateEvaluation);
  // Ends at the next finish. It is cancelled if the controller is destroyed first.
  Task<> Finished();
  // Plays all of it, in that direction, and ends with it.
  Task<> PlayThrough(bool backwards = false);

  // The frame calls it for every enabled controller.
  void UpdateFromSystem();

  Ref<PlayableDirector> playableDirector;  // the one on its own object, if empty
  float speed = 1;
  bool inverse = false;
  bool disableOnFinish = false;  // these two act on its object, when a play with the wrap mode None ends
  bool destroyOnFinish = false;

  Event<> onFinishCallback;
  OnceEvent<> onFinishCallbackOnce;
  BoundEvent<> onPlayEvent;
  BoundEvent<> onStopEvent;
  BoundEvent<> onFinishEvent;

 private:
  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;

  double StartTime() const { return inverse ? playableDirector->Duration() : 0; }
  double EndTime() const { return inverse ? 0 : playableDirector->Duration(); }
  void EvaluateIfStarted() const;
  void StopAt(double time);
  // False if a marker or a loop clip has moved the time meanwhile.
  bool RunTo(double time);
  void Finish(bool endsPlay);

  // For templates, whose calls have no arguments.
  void PlayFromStart() { PlayInit(); }
  void Resume() { Play(); }

  bool isStarted = false;
  std::optional<Source<>> finished;
};

// Overrides the speed of a controller while it is enabled.
class PlayableDirectorSpeedController : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<PlayableDirectorController> director;  // the nearest above it, if empty
  float timeScale = 1;

 private:
  void OnEnable() override;
  void OnDisable() override;

  float originSpeed = 1;
};

}  // namespace Qel
