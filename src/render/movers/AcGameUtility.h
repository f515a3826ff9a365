#pragma once

#include <span>

#include "engine/base/Math.h"
#include "engine/object/Ref.h"

namespace Qel {

class Tweener;

// Easing towards a goal, and commands for the tweeners of one group.
namespace AcGameUtility {

// Moves towards `target` by `rate` times the remaining distance per second. It never overshoots; a rate of 0 arrives at
// once.
float CalcInterpolation(float now, float target, float rate, float deltaTime);
// `maxStep` limits the length of the step, unless it is 0.
Vec3 CalcInterpolation(const Vec3& now, const Vec3& target, float rate, float deltaTime, float maxStep = 0);

using Tweeners = std::span<const Ref<Tweener>>;

inline bool IsEnableTweenList(Tweeners tweeners) { return !tweeners.empty(); }
void PlayTweenListGroup(Tweeners tweeners, bool forward, int groupId);
void PlayTweenListGroupBeginning(Tweeners tweeners, bool forward, int groupId);
void StopTweenListGroup(Tweeners tweeners, int groupId);
void SampleTweenList(Tweeners tweeners, float factor, int groupId);
bool IsPlayingTweenListGroup(Tweeners tweeners, int groupId);

}  // namespace AcGameUtility
}  // namespace Qel
