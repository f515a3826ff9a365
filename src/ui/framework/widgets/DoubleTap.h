#pragma once

#include "engine/object/Ref.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Task.h"
#include "engine/ui/controls/Button.h"
#include "ui/framework/screens/BaseView.h"
#include "ui/framework/widgets/UIInput.h"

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

// For a button that closes a screen and lies over another button: nothing takes a press for DoubleTapSeconds after it.
inline void SitOutDoubleTapOnClose(Ref<Button> close) {
  close->onClick.Add(close.Get(), [] {
    if (const Ref<UIInput> input = UIInput::I()) input->Lock(input, DoubleTapSeconds);
  });
}

}  // namespace Qel
