/*
 * Advances a factor between 0 and 1 each frame and hands its eased or curved value to the
 * subclass's Apply. Play only sets the direction and enables the component; FrameStep does the
 * rest.
 */
#include "engine/ui/tween/Tweener.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"

namespace Qel {

void Tweener::Fields(FieldVisitor& f) {
  f("tweenGroup", tweenGroup);
  f("duration", duration);
  f("delay", delay);
  f("ease", ease);
  f("curve", curve);
  f("style", style);
  f("ignoreTimeScale", ignoreTimeScale);
  f("onFinished", onFinished.calls);
  f.Function("PlayForward", &Tweener::PlayForward);
  f.Function("PlayReverse", &Tweener::PlayReverse);
}

void Tweener::Play(bool forward) {
  isForward = forward;
  SetEnabled(true);
}

void Tweener::PlayFromBeginning(bool forward) {
  waited = 0;
  Sample(forward ? 0 : 1);
  Play(forward);
}

void Tweener::Sample(float newFactor) {
  factor = Clamp01(newFactor);
  Apply(curve ? curve->Evaluate(factor) : Eased(ease, factor));
}

// Sample at once, so that an object created late in a frame is not drawn in its authored pose.
void Tweener::OnEnable() { Sample(factor); }

void Tweener::FrameStep() {
  const float delta = ignoreTimeScale ? Time::UnscaledDelta() : Time::Delta();
  // The delay is waited once, not for each loop; `waited` survives Stop, so Play goes on with the
  // remainder.
  if (waited < delay) {
    waited += delta;
    return;
  }
  const float step = duration > 0 ? delta / duration : 1;
  const float next = factor + (isForward ? step : -step);
  if (isForward ? next < 1 : next > 0) return Sample(next);

  if (style == Style::Loop) return Sample(Repeat(next, 1));
  if (style == Style::PingPong) {
    isForward = !isForward;
    // The overshoot is reflected: 1.2 going forward becomes 0.8, and -0.2 going back becomes 0.2.
    return Sample(isForward ? -next : 2 - next);
  }
  Sample(next);
  waited = 0;
  // It is disabled before the event, so that a handler can play it again.
  Stop();
  onFinished();
}

}  // namespace Qel
