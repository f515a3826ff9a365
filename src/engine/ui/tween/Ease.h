#pragma once

#include <functional>

#include "engine/task/Task.h"

namespace Qel {

// How a change is spread over its time. In starts slowly, Out ends slowly; Back, Elastic and Bounce overshoot.
enum class Ease { Linear, In, Out, InOut, InCubic, OutCubic, InBack, OutBack, OutElastic, OutBounce };

// Exactly 0 at 0, and 1 at 1.
float Eased(Ease ease, float factor);

// A tween from code: calls `apply` now and in every frame, with a factor that goes from 0 to 1 in `seconds` of real
// time. It is cancelled when `owner` is destroyed.
//   co_await Animate(this, 0.2f, Ease::Out, [this](float factor) { group->SetAlpha(factor); });
Task<> Animate(const Object* owner, float seconds, Ease ease, std::function<void(float)> apply);

}  // namespace Qel
