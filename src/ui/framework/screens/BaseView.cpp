/*
 * Moves a view through its states: Open leads from NONE or CLOSED through OPEN to OPENED, and
 * Close through CLOSE to CLOSED. Each raises its first event, starts a motion with Play and waits
 * for the seconds that Play returns. A closing and a failed opening both end in Hide, which gives
 * up the modal layer and hides the container. The state also serves as the lock: a call that
 * doesn't fit it returns or waits.
 */
#include "ui/framework/screens/BaseView.h"

#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "ui/framework/manager/BlurHelper.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/Motions.h"
#include "ui/framework/screens/PlayableDirectorHelper.h"
#include "ui/framework/widgets/InterfaceSound.h"

namespace Qel {

const Registered<BaseView> registered;

void BaseView::Fields(FieldVisitor& f) {
  f("container", container);
  f("animOpen", opening.animatorState);
  f("animClose", closing.animatorState);
  f("tlOpen", opening.timeline);
  f("tlClose", closing.timeline);
  f("openSound", opening.sound);
  f("closeSound", closing.sound);
  f("preventInteractionDuringAnimation", preventInteractionDuringAnimation);
  f("onViewOpen", OnViewOpen.calls);
  f("onViewOpened", OnViewOpened.calls);
  f("onViewClose", OnViewClose.calls);
  f("onViewClosed", OnViewClosed.calls);
}

void BaseView::Claim() {
  if (!container) container = object->FindChild("Container");
  // Hidden from the start, so nothing shows while a presenter still loads and prepares.
  SetActiveContainer(false);
}

Task<> BaseView::Open() {
  while (state == ViewState::CLOSE) co_await NextFrame();  // or the closing's end would hide the reopened view
  if (IsVisible()) co_return;
  if (!IsAlive() || IsPendingDestroy()) throw Cancelled();

  const ViewState before = std::exchange(state, ViewState::OPEN);
  // Runs on every way out. If the state is still OPEN, something below has thrown, so the earlier
  // state returns and the view can be opened again. That is why OPENED is set last: a listener of
  // OnViewOpened that throws undoes the opening too.
  const Finally undoUnlessOpened([&] {
    if (state != ViewState::OPEN) return;
    state = before;
    Hide();
  });
  SetActiveContainer(true);
  const bool isModal = canvas == UI::Canvas::Modal;
  if (isModal) UIManager::I()->SetExclusiveModal(*object, /*moveToModal=*/false);
  if (preventInteractionDuringAnimation) SetInteractable(false);
  Canvas::ForceUpdate();
  OnViewOpen();

  const float seconds = Play(opening);
  // The blur grows for as long as the opening motion lasts.
  if (const Ref<BlurHelper> blur = container->Get<BlurHelper>(); blur && isModal) blur->BlurOn(seconds);
  co_await Motions::Wait(seconds);
  // The view may have been destroyed during the wait, so its container must not be touched before
  // this check.
  if (!IsAlive() || IsPendingDestroy()) throw Cancelled();
  if (preventInteractionDuringAnimation) SetInteractable(true);
  OnViewOpened();
  state = ViewState::OPENED;
}

Task<> BaseView::Close() {
  if (state != ViewState::NONE && state != ViewState::OPENED) co_return;
  state = ViewState::CLOSE;
  // Even a closing that throws ends hidden and CLOSED. Listeners of OnViewClosed still see the
  // state CLOSE, so an Open called from one of them waits for the next frame instead of
  // overlapping this closing.
  const Finally finish([&] {
    Hide();
    if (IsAlive()) OnViewClosed();
    state = ViewState::CLOSED;
  });
  try {
    if (preventInteractionDuringAnimation) SetInteractable(false);
    OnViewClose();
    const float seconds = Play(closing);
    TurnOffBlurIfNeed(IsLastToBlur(), seconds);
    co_await Motions::Wait(seconds);
  } catch (const std::exception&) {
    Log::Failure("closing " + Describe());
  }
}

Task<> BaseView::WaitUntilStill() {
  while (state == ViewState::OPEN || state == ViewState::CLOSE) co_await NextFrame();
}

// Tries three players in turn: the helper, the controller, and then the animator's state. The
// state is used if there is no timeline, or neither of the first two can take it. If nothing
// plays, the result is 0 and the caller goes on without a wait.
float BaseView::Play(const Motion& motion) const {
  InterfaceSound::Play(motion.sound);
  const Ref<PlayableDirectorHelper> player = container->Get<PlayableDirectorHelper>();
  if (player && motion.timeline) return player->Play(motion.timeline);
  if (const std::optional<float> seconds = Motions::PlayTimeline(*container, motion.timeline)) return *seconds;
  return Motions::PlayState(*container, motion.animatorState);
}

// Modal views share the blur, so the manager decides whether this one may turn it off.
bool BaseView::IsLastToBlur() const {
  return IsAlive() && UIManager::IsValid() && UIManager::I()->ShouldTurnOffModalBlur(*object);
}

void BaseView::Hide() {
  if (!IsAlive() || !UIManager::IsValid()) return;
  UIManager::I()->ResetExclusiveModal(*object);
  if (container) SetActiveContainer(false);
  OnViewHidden();
}

void BaseView::SetActiveContainer(bool active) const { container->SetActive(active); }

bool BaseView::IsActiveContainer() const { return container->IsActiveSelf(); }

void BaseView::SetInteractable(bool flag) const {
  if (const Ref<CanvasGroup> group = container->Get<CanvasGroup>()) group->SetInteractable(flag);
}

// A container without a CanvasGroup counts as interactable.
bool BaseView::Interactable() const {
  const Ref<CanvasGroup> group = container->Get<CanvasGroup>();
  return !group || group->IsInteractable();
}

void BaseView::TurnOnBlurIfNeed(bool isNeed, float duration) const {
  const Ref<BlurHelper> blur = isNeed && container ? container->Get<BlurHelper>() : nullptr;
  if (blur && !blur->IsBlurOn()) blur->BlurOn(duration);
}

void BaseView::TurnOffBlurIfNeed(bool isNeed, float duration) const {
  const Ref<BlurHelper> blur = isNeed && container ? container->Get<BlurHelper>() : nullptr;
  if (blur) blur->BlurOff(duration);
}

}  // namespace Qel
