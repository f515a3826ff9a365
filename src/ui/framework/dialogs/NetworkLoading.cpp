/*
 * Show blocks the screen at once and leaves the spinner to a delayed task, which the next Show or
 * Hide cancels.
 */
#include "ui/framework/dialogs/NetworkLoading.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"

namespace Qel {

const Registered<NetworkLoading, NetworkLoadingPresenter> registered;

void NetworkLoading::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("spinner", spinner);
}

void NetworkLoadingPresenter::Show() {
  // A Show 0.05 s after a Hide has the spinner on at once; 0.3 s after it, or before any Hide, the
  // spinner waits 0.5 s.
  const bool goesOn = lastHideTime && Time::Real() - *lastHideTime < IgnoreWaitTime;
  waiting.Cancel();
  view->spinner->SetActive(goesOn);
  view->SetActiveContainer(true);
  if (!goesOn) waiting = ShowSpinnerLater().EndWith(this);
}

void NetworkLoadingPresenter::Hide() {
  lastHideTime = Time::Real();
  waiting.Cancel();
  view->SetActiveContainer(false);
}

Task<> NetworkLoadingPresenter::ShowSpinnerLater() {
  co_await NextTime(WaitTime);
  view->spinner->SetActive(true);
}

}  // namespace Qel
