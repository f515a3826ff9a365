/*
 * Takes a screen through its run and sorts the failures. TryToOpen turns most of them into an
 * Opening, and its callers decide what follows: OpenOrRelease releases the screen only after
 * Failed, while AnsweringPresenter gives its opener an unsuccessful answer. The back key follows
 * the events of the view, not the run.
 */
#include "ui/framework/screens/Presenter.h"

#include "core/OpenViewCancelledException.h"
#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/net/HomeResponseException.h"
#include "online/net/Results.h"
#include "ui/framework/manager/IHomeState.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {

Task<> Presenter::Run() { return OpenOrRelease().EndWith(this); }

Task<> Presenter::OpenOrRelease() {
  const Opening opening = co_await TryToOpen();
  if (opening == Opening::Failed) UIManagerExtension::Release(this);
}

Task<Presenter::Opening> Presenter::TryToOpen() {
  isOpening = true;
  const Finally end([this] { isOpening = false; });
  try {
    if (!isReady) {
      if (IsSupportBackKey()) ListenForBackKey();
      Setup();
      isReady = true;
    }
    LoadSet tables = RequiredMasterData();
    // A screen may put null entries in its set; they are dropped, and if nothing is left the load
    // is skipped.
    std::erase(tables, nullptr);
    if (!tables.empty()) co_await MasterDataHelper::I()->Load(std::move(tables), {.showUi = true, .throws = true});
    co_await Prepare();
    co_await View()->Open();
    co_return Opening::Done;
  } catch (const HomeResponseException& error) {
    if (ProtocolEx::IsRebootError(error.Result()) && IHomeState::IsRunning()) throw;
    co_return Opening::RefusedByServer;
  } catch (const OpenViewCancelledException&) {
    // A screen that calls off its own opening is released like a failed one, but without a log
    // entry or OnError.
    co_return Opening::Failed;
  } catch (const std::exception&) {
    Log::Failure("opening " + Describe());
    Handler().OnError(std::current_exception());
    co_return Opening::Failed;
  }
}

// A screen registers when it starts to open, so the key reaches screens in their stacking order, whichever of them
// finishes opening first.
void Presenter::ListenForBackKey() {
  BaseView& view = *View();
  view.OnViewOpen.Add(this, [this] {
    UIManager::I()->SetGuardBackKey(this, true);
    UIManager::I()->RegisterBackKeyHandler(this);
  });
  view.OnViewOpened.Add(this, [this] { UIManager::I()->SetGuardBackKey(this, false); });
  view.OnViewClose.Add(this, [this] { UIManager::I()->SetGuardBackKey(this, true); });
  // OnViewHidden also follows a failed opening, where OnViewOpened may never have come, so the
  // guard must be lowered here as well.
  view.OnViewHidden.Add(this, [this] {
    UIManager::I()->SetGuardBackKey(this, false);
    UIManager::I()->UnregisterBackKeyHandler(this);
  });
}

Task<> Presenter::CloseView() { return View()->Close(); }

// Close does nothing while the view is moving, so this waits first. The view is checked again
// afterwards, because it may have been destroyed or closed in the meantime.
Task<> Presenter::FinishClosing() {
  const Ref<BaseView> view = View();
  if (view) co_await view->WaitUntilStill();
  if (view && view->IsVisible()) co_await view->Close();
}

}  // namespace Qel
