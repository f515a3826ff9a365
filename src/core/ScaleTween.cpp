/*
 * Scales an object over unscaled time. Play stores the settings and rewinds the clock; each
 * FrameStep then moves the scale along, until Finish sets the exact end value and calls the
 * callback.
 */
#include "core/ScaleTween.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"

namespace Qel {
namespace {

const Registered<ScaleTween> registered;

}  // namespace

void ScaleTween::Fields(FieldVisitor& f) {
  f("target", target);
  f("from", from);
  f("to", to);
  f("duration", duration);
  f("isForward", isForward);
  f("isPlay", isPlay);
}

void ScaleTween::Play(Ref<SceneObject> newTarget, const Vec3& newFrom, const Vec3& newTo, float seconds, bool forward,
                      Callback onEnd, Ref<SceneObject> argument) {
  target = newTarget;
  from = newFrom;
  to = newTo;
  duration = seconds;
  Play(forward, std::move(onEnd), argument);
}

void ScaleTween::Play(bool forward, Callback onEnd, Ref<SceneObject> argument) {
  isForward = forward;
  callback = std::move(onEnd);
  callbackArgument = argument;
  elapsed = 0;
  isPlay = true;
  isComplete = false;
}

void ScaleTween::FrameStep() {
  // A target that has gone ends the run silently: the callback isn't called and isComplete stays
  // false.
  if (!target) isPlay = false;
  if (!isPlay) return;
  elapsed += Time::UnscaledDelta();
  // This also keeps a duration of 0 away from the divisions below, as 0 >= 0 finishes in the first
  // step.
  if (elapsed >= duration) return Finish();
  target->SetLocalScale(isForward ? Lerp(from, to, elapsed / duration) : Lerp(to, from, elapsed / duration));
}

void ScaleTween::Finish() {
  isPlay = false;
  target->SetLocalScale(isForward ? to : from);
  // The callback may play again, and so replace itself.
  if (const Callback ending = std::exchange(callback, nullptr)) ending(callbackArgument ? callbackArgument : target);
  // False if the callback has called Play, since that run is still going.
  isComplete = !isPlay;
}

}  // namespace Qel
