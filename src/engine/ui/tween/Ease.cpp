/*
 * Runs a callback once a frame on the unscaled clock, as a task tied to its owner.
 */
#include "engine/ui/tween/Ease.h"

#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"

namespace Qel {
namespace {

Task<> RunAnimation(float seconds, Ease ease, std::function<void(float)> apply) {
  for (float elapsed = 0; elapsed < seconds; elapsed += Time::UnscaledDelta()) {
    apply(Eased(ease, elapsed / seconds));
    co_await NextFrame();
  }
  // The loop ends short of 1; with zero `seconds` only this call is made.
  apply(1);
}

}  // namespace

Task<> Animate(const Object* owner, float seconds, Ease ease, std::function<void(float)> apply) {
  return RunAnimation(seconds, ease, std::move(apply)).EndWith(owner);
}

}  // namespace Qel
