/*
 * Computes single easing steps and passes commands to the tweeners of one group. The easing
 * functions keep no state: the caller stores the result and hands it back as `now` in the next
 * frame.
 */
#include "render/movers/AcGameUtility.h"

#include <ranges>

#include "engine/ui/tween/Tweener.h"

namespace Qel::AcGameUtility {
namespace {

constexpr float SmallestStep = 0.001f;
constexpr float SmallestDistance = 0.00001f;

// Empty references are dropped here, so the functions below can use each tweener without a check.
auto InGroup(Tweeners tweeners, int groupId) {
  return tweeners | std::views::filter([groupId](const auto& each) { return each && each->tweenGroup == groupId; });
}

}  // namespace

// From 0 to 10 at rate 5 and 0.1 s the step is 5, and the next one 2.5. A tiny step jumps to the
// target, as the shrinking steps would otherwise never quite get there.
float CalcInterpolation(float now, float target, float rate, float deltaTime) {
  const float step = (target - now) * rate * Clamp01(deltaTime);
  const bool arrives = rate <= 0 || std::abs(step) < SmallestStep || std::abs(step) >= std::abs(target - now);
  return arrives ? target : now + step;
}

Vec3 CalcInterpolation(const Vec3& now, const Vec3& target, float rate, float deltaTime, float maxStep) {
  const float distance = glm::distance(now, target);
  const float step = Clamp01(deltaTime) * distance * rate;
  if (distance < SmallestDistance || step > distance || rate <= 0) return target;
  // With a step of 5 and a `maxStep` of 1, it moves by 1.
  return MoveTowards(now, target, maxStep > 0 ? std::min(step, maxStep) : step);
}

void PlayTweenListGroup(Tweeners tweeners, bool forward, int groupId) {
  for (const Ref<Tweener>& tweener : InGroup(tweeners, groupId)) tweener->Play(forward);
}

void PlayTweenListGroupBeginning(Tweeners tweeners, bool forward, int groupId) {
  for (const Ref<Tweener>& tweener : InGroup(tweeners, groupId)) tweener->PlayFromBeginning(forward);
}

void StopTweenListGroup(Tweeners tweeners, int groupId) {
  for (const Ref<Tweener>& tweener : InGroup(tweeners, groupId)) tweener->Stop();
}

void SampleTweenList(Tweeners tweeners, float factor, int groupId) {
  for (const Ref<Tweener>& tweener : InGroup(tweeners, groupId)) tweener->Sample(factor);
}

// A tweener counts as playing while it is enabled. An empty group gives false.
bool IsPlayingTweenListGroup(Tweeners tweeners, int groupId) {
  return std::ranges::any_of(InGroup(tweeners, groupId), [](const auto& tweener) { return tweener->IsEnabled(); });
}

}  // namespace Qel::AcGameUtility
