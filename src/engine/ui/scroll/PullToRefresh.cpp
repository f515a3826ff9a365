/*
 * Turns a drag beyond the start of the neighbouring Scroller into an indicator's progress and, on
 * release, into a refresh or a cancellation.
 */
#include "engine/ui/scroll/PullToRefresh.h"

namespace Qel {

const Registered<PullToRefresh, PullIndicator> registered;

void PullToRefresh::Fields(FieldVisitor& f) {
  f("distance", distance);
  f("autoHide", autoHide);
  f("indicator", indicator);
  f("onRefresh", onRefresh.calls);
}

void PullToRefresh::HideIndicator() {
  if (indicator) indicator->SetShown(false);
}

float PullToRefresh::Power() const {
  const Ref<Scroller> scroller = object->Get<Scroller>();
  // The offset is negative beyond the start: -70 at a distance of 140 gives 0.5.
  return static_cast<float>(-scroller->Offset(scroller->vertical ? 1 : 0) / distance);
}

void PullToRefresh::OnDrag(const PointerEvent&) {
  const float power = Power();
  // The exchange runs only for a positive power, so the indicator is shown once for each pull.
  if (power > 0 && !std::exchange(isPulling, true) && indicator) indicator->SetShown(true);
  if (isPulling && indicator) indicator->OnPull(power);
}

void PullToRefresh::OnEndDrag(const PointerEvent& event) {
  if (!std::exchange(isPulling, false)) return;
  if (Power() >= 1 && !event.isCancelled) {
    // Comes before the event, so that a handler which finishes at once can still hide the
    // indicator.
    if (indicator) indicator->OnRefreshed(autoHide);
    onRefresh();
  } else if (indicator) {
    indicator->OnRefreshCancelled();
  }
}

}  // namespace Qel
