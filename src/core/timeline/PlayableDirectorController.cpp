/*
 * Steps a director by hand and turns the arrival at the far end into a pause, another round or a
 * held frame. UpdateFromSystem computes the wanted time, RunTo goes there and notifies the
 * markers, and Finish tells callbacks and waiting tasks. Markers and callbacks can move the time
 * or remove the director, so RunTo reports whether its step still stands. The direction lives in
 * StartTime and EndTime, which swap when `inverse` is set.
 */
#include "core/timeline/PlayableDirectorController.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

using WrapMode = PlayableDirector::WrapMode;

constexpr int AfterAnimators = 1;

const Registered<PlayableDirectorController, PlayableDirectorSpeedController> registered;
const FramePass pass(
    FrameStage::Animation, "Timeline controllers",
    [] { ForEachEnabled<PlayableDirectorController>(&PlayableDirectorController::UpdateFromSystem); }, AfterAnimators);

}  // namespace

void PlayableDirectorController::Fields(FieldVisitor& f) {
  f("playableDirector", playableDirector);
  f("speed", speed);
  f("inverse", inverse);
  f("disableOnFinish", disableOnFinish);
  f("destroyOnFinish", destroyOnFinish);
  f("onPlayEvent", onPlayEvent.calls);
  f("onStopEvent", onStopEvent.calls);
  f("onFinishEvent", onFinishEvent.calls);
  // The names for templates differ from the methods behind them: "PlayInit" and "Play" lead to
  // wrappers that fill in the default argument.
  f.Function("PlayInit", &PlayableDirectorController::PlayFromStart);
  f.Function("Play", &PlayableDirectorController::Resume);
  f.Function("Suspend", &PlayableDirectorController::Suspend);
  f.Function("Stop", &PlayableDirectorController::Stop);
  f.Function("StopInit", &PlayableDirectorController::StopInit);
}

void PlayableDirectorController::OnCreate() {
  if (!playableDirector) playableDirector = object->Get<PlayableDirector>();
  // Manual mode keeps the engine's clock from advancing the director as well.
  if (playableDirector) playableDirector->updateMode = PlayableDirector::UpdateMode::Manual;
}

void PlayableDirectorController::OnEnable() {
  // An enabling before OnStart does nothing, since OnStart calls this again once isStarted is set.
  // Later enablings start the play over.
  if (isStarted && playableDirector && playableDirector->playOnAwake) PlayInit();
}

void PlayableDirectorController::OnStart() {
  isStarted = true;
  OnEnable();
}

void PlayableDirectorController::EvaluateIfStarted() const {
  // The caller has checked that there is a director.
  if (isStarted) playableDirector->Evaluate();
}

void PlayableDirectorController::PlayInit(bool immediateEvaluation) {
  if (!playableDirector) return;
  playableDirector->Stop();  // re-arms the markers that fire once per play
  playableDirector->SetTime(StartTime());
  Play(immediateEvaluation);
}

void PlayableDirectorController::Play(bool immediateEvaluation) {
  if (!playableDirector) return;
  playableDirector->Play();
  if (immediateEvaluation) EvaluateIfStarted();
  onPlayEvent();
}

void PlayableDirectorController::Suspend() {
  if (playableDirector) playableDirector->Pause();
}

void PlayableDirectorController::Stop() {
  // Stop and StopInit end in a pause and raise onStopEvent, even if nothing was playing; Suspend
  // pauses without the event.
  if (playableDirector) StopAt(EndTime());
}

void PlayableDirectorController::StopInit() {
  if (playableDirector) StopAt(StartTime());
}

void PlayableDirectorController::StopAt(double time) {
  playableDirector->SetTime(time);
  EvaluateIfStarted();
  playableDirector->Pause();
  onStopEvent();
}

void PlayableDirectorController::SetTime(float time, bool immediateEvaluation) {
  if (!playableDirector) return;
  playableDirector->SetTime(time);
  if (immediateEvaluation) EvaluateIfStarted();
}

Task<> PlayableDirectorController::Finished() {
  // Everyone who asks before the same finish shares one source.
  if (!finished) finished.emplace(this);
  return finished->Answer();
}

Task<> PlayableDirectorController::PlayThrough(bool backwards) {
  // Must be set before PlayInit, which takes its start time from the direction.
  inverse = backwards;
  PlayInit();
  return Finished();
}

void PlayableDirectorController::UpdateFromSystem() {
  if (!isStarted || !IsPlaying()) return;
  const double duration = playableDirector->Duration();
  const double wanted = playableDirector->GetTime() + Time::Delta() * (inverse ? -speed : speed);
  // Landing exactly on the end is still an ordinary step; the finish comes with the step that
  // would go beyond it.
  if (inverse ? wanted >= 0 : wanted <= duration) {
    RunTo(wanted);
    return;
  }
  // Stops at the end first, so that markers up to it are notified before the wrap. If one of them
  // moved the time, the play goes on from there and has not finished.
  if (!RunTo(EndTime())) return;
  const WrapMode wrapMode = playableDirector->wrapMode;
  const bool loops = wrapMode == WrapMode::Loop;
  if (loops && duration > 0) {
    playableDirector->SetTime(StartTime());
    // Carries the overshoot into the next round: with a duration of 10, a wanted 10.2 becomes 0.2.
    // In reverse, a wanted -0.2 becomes 9.8, because fmod keeps the sign.
    RunTo(StartTime() + std::fmod(wanted - EndTime(), duration));
  }
  // Pauses before the callbacks run, so that a play started by one of them is not paused again. A
  // loop of no length is paused too, as it has no time to wrap into.
  if (wrapMode == WrapMode::None || (loops && duration <= 0)) Suspend();
  Finish(wrapMode == WrapMode::None);
}

bool PlayableDirectorController::RunTo(double time) {
  const double from = playableDirector->GetTime();
  playableDirector->SetTime(time);
  playableDirector->Evaluate();
  // Evaluating can remove the director, hence this check and the next.
  if (playableDirector) playableDirector->NotifyMarkersAndEvents(from, time);
  return playableDirector && playableDirector->GetTime() == time;
}

void PlayableDirectorController::Finish(bool endsPlay) {
  // Taken out first, so that a callback which calls Finished waits for the next finish and not for
  // this one.
  std::optional<Source<>> waiting = std::exchange(finished, std::nullopt);
  if (endsPlay && disableOnFinish) object->SetActive(false);
  onFinishCallback();
  onFinishCallbackOnce();
  onFinishEvent();
  if (waiting) waiting->Set();
  // Comes last, so that the waiting tasks end normally before the object goes.
  if (endsPlay && destroyOnFinish) Destroy(object);
}

void PlayableDirectorSpeedController::Fields(FieldVisitor& f) {
  f("director", director);
  f("timeScale", timeScale);
}

void PlayableDirectorSpeedController::OnEnable() {
  if (!director) director = object->GetInParents<PlayableDirectorController>();
  // Replaces the speed and does not multiply it: with a speed of 2 and a timeScale of 0.5 the
  // controller runs at 0.5, and at 2 again once this is disabled. A speed set in between is lost
  // then.
  if (director) originSpeed = std::exchange(director->speed, timeScale);
}

void PlayableDirectorSpeedController::OnDisable() {
  if (director) director->speed = originSpeed;
}

}  // namespace Qel
