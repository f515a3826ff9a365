#include "ui/framework/screens/Presenter.h"

#include "core/OpenViewCancelledException.h"
#include "engine/base/Log.h"
#include "home/net/HomeResponseException.h"
#include "home/net/Results.h"
#include "masterdata/MasterDataHelper.h"
#include "ui/framework/manager/IHomeState.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {

Task<> Presenter::Run() { return OpenOrRelease().EndWith(this); }

Task<> Presenter::OpenOrRelease() {
  const Opening opening = co_await TryToOpen();
  if (opening == Opening::Failed) UIManagerExtension::Release(this);
}

Task<Presenter::Opening> Presenter::TryToOpen() {
  try {
    if (!isReady) {
      if (IsSupportBackKey()) ListenForBackKey();
      Setup();
      isReady = true;
    }
    LoadSet tables = RequiredMasterData();
    std::erase(tables, nullptr);
    if (!tables.empty()) co_await MasterDataHelper::I()->Load(true, true, std::move(tables));
    co_await Prepare();
    co_await View()->Open();
    co_return Opening::Done;
  } catch (const HomeResponseException& error) {
    if (ProtocolEx::IsRebootError(error.Result()) && IHomeState::IsRunning()) throw;
    co_return Opening::RefusedByServer;
  } catch (const OpenViewCancelledException&) {
    co_return Opening::Failed;
  } catch (const std::exception&) {
    Log::Failure("opening " + Describe());
    Handler().OnError(std::current_exception());
    co_return Opening::Failed;
  }
}

// The view is the guard, so that it can take that down when its opening fails.
void Presenter::ListenForBackKey() {
  const Ref<BaseView> view = View();
  const auto raiseGuard = [view] { UIManager::I()->SetGuardBackKey(view, true); };
  view->OnViewOpen.Add(this, raiseGuard);
  view->OnViewOpened.Add(this, [this, view] {
    UIManager::I()->SetGuardBackKey(view, false);
    UIManager::I()->RegisterBackKeyHandler(this);
  });
  view->OnViewClose.Add(this, raiseGuard);
  view->OnViewClosed.Add(this, [this] { UIManager::I()->UnregisterBackKeyHandler(this); });
}

Task<> Presenter::CloseView() { return View()->Close(); }

Task<> Presenter::FinishClosing() {
  const Ref<BaseView> view = View();
  if (view) co_await view->WaitUntilStill();
  if (view && view->IsVisible()) co_await view->Close();
}

}  // namespace Qel
