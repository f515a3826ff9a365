#pragma once

#include "engine/object/Ref.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Task.h"
#include "engine/ui/events/PointerEvent.h"
#include "ui/framework/screens/BaseView.h"

namespace Qel {

// Lets controls take no press for half a second. `Controls` is a BaseView or a CanvasGroup. No control takes the second
// half of a double tap that was meant for another one, see EventSystem. This is for what comes unasked, for what a
// key presses, too, and for a button that does something else at the next press.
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
