#pragma once

#include "engine/object/Ref.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Task.h"
#include "ui/framework/screens/BaseView.h"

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

// For the Setup of a presenter: from now on, the view does that whenever it opens.
inline void SitOutDoubleTapOnOpen(Ref<BaseView> view) {
  view->OnViewOpen.Add(view.Get(), [](BaseView& opened) { SitOutDoubleTap(Ref(&opened)).EndWith(&opened).Ignore(); });
}

}  // namespace Qel
