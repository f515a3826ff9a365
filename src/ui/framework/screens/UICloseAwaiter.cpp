/*
 * Completes a task when the view's closing or the disabling of this component reaches Finish,
 * whichever comes first.
 */
#include "ui/framework/screens/UICloseAwaiter.h"

#include "engine/scene/SceneObject.h"
#include "ui/framework/screens/BaseView.h"

namespace Qel {

Task<> UICloseAwaiter::WaitForClose() {
  const Ref<BaseView> view = object->Get<BaseView>();
  // If the view is closed or this component inactive already, the awaited event may never come, so
  // the wait ends at once.
  if (!IsActiveAndEnabled() || (view && view->State() == BaseView::ViewState::CLOSED)) {
    Finish();
  } else if (view) {
    view->OnViewClosed.Add(this, &UICloseAwaiter::Finish);
  }
  return closed.Answer();
}

void UICloseAwaiter::Finish() {
  Destroy(this);
  closed.Set();
}

}  // namespace Qel
