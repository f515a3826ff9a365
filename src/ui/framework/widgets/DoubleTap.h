#pragma once

#include "engine/object/Ref.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Task.h"

namespace Qel {

// A double tap on a button must not also press what then appears under the finger.
constexpr float DoubleTapSeconds = 0.5f;

// What has just appeared takes no press for that long. `Controls` is a BaseView or a CanvasGroup.
template <class Controls>
Task<> SitOutDoubleTap(Ref<Controls> controls) {
  controls->SetInteractable(false);
  co_await NextTime(DoubleTapSeconds);
  if (controls) controls->SetInteractable(true);
}

}  // namespace Qel
