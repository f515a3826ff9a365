/*
 * Switches a view off while a flow runs, and on again however the flow ends, provided the view
 * still exists and isn't doomed.
 */
#include "home/lobby/WhileBusy.h"

#include "engine/base/Finally.h"
#include "ui/framework/screens/BaseView.h"

namespace Qel {
namespace {

Task<> Lock(Ref<BaseView> view, Task<> flow) {
  view->SetInteractable(false);
  const Finally unlock([view] {
    if (view && !view->IsDoomed()) view->SetInteractable(true);
  });
  co_await std::move(flow);
}

}  // namespace

void WhileBusy(BaseView& view, Task<> flow) { Lock(&view, flow.EndWith(&view)).Ignore(); }

}  // namespace Qel
