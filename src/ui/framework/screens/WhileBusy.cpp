/*
 * Runs a button's flow with its view locked and turns a failure into a log line and a dialog. No
 * caller awaits Lock, so it handles the flow's exceptions itself.
 */
#include "ui/framework/screens/WhileBusy.h"

#include "core/OpenViewCancelledException.h"
#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "online/net/HomeRequest.h"
#include "ui/framework/screens/BaseView.h"

namespace Qel {
namespace {

Task<> Lock(Ref<BaseView> view, Task<> flow) {
  view->SetInteractable(false);
  // This runs when the coroutine ends, so after a failure the view stays locked until the dialog's
  // task is done too.
  const Finally unlock([view] {
    if (view && !view->IsPendingDestroy()) view->SetInteractable(true);
  });
  const Outcome<void> outcome = co_await Try(std::move(flow));
  if (!outcome.FailedWith<std::exception>() || outcome.FailedWith<OpenViewCancelledException>()) co_return;
  const std::string reason = Log::Describe(outcome.failure);
  Log::Warning("a button's work has failed: {}", reason);
  co_await HomeRequest::I()->ShowNetworkDialog(NetworkButtonMode::CLOSE, reason);
}

}  // namespace

void WhileBusy(BaseView& view, Task<> flow) { Lock(&view, flow.EndWith(&view)).Ignore(); }

void WhileBusy(const Component& part, Task<> flow) {
  WhileBusy(*part.object->GetInParents<BaseView>(), std::move(flow));
}

}  // namespace Qel
