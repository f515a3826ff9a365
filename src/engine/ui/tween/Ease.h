#pragma once

#include <functional>

#include "engine/base/Ease.h"
#include "engine/task/Task.h"

namespace Qel {

// A tween from code: calls `apply` now and in every frame, with a factor that goes from 0 to 1 in `seconds` of real
// time. It is cancelled when `owner` is destroyed.
//   co_await Animate(this, 0.2f, Ease::Out, [this](float factor) { group->SetAlpha(factor); });
Task<> Animate(const Object* owner, float seconds, Ease ease, std::function<void(float)> apply);

}  // namespace Qel
