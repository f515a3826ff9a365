#include "engine/app/Application.h"
#include "engine/base/Finally.h"
#include "engine/frame/Time.h"
#include "engine/scene/Search.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/events/PointerEvent.h"
#include "online/masterdata/texts/SystemTextMaster.h"
#include "shell/GameState.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/BackKeyHandler.h"
#include "ui/framework/manager/IHomeState.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/Presenter.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

// Removes `leaving`, and every entry that has been destroyed.
template <class T>
void Drop(std::vector<Ref<T>>& list, Ref<T> leaving = nullptr) {
  std::erase_if(list, [leaving](const Ref<T>& member) { return !member || member == leaving; });
}

bool CloseOpenDropdown() {
  const auto dropdowns = FindObjectsOfType<Dropdown>();
  const auto open = std::ranges::find_if(dropdowns, [](const auto& dropdown) { return bool(dropdown->OpenList()); });
  if (open == dropdowns.end()) return false;
  (*open)->Close();
  return true;
}

// A screen that is suspended for a while keeps its place among the handlers.
bool IsSuspended(const Ref<IBackKeyHandler>& handler) {
  const Ref<Component> part = handler.As<Component>();
  return part && !part->object->IsActive();
}

// While a request runs, leaving the screen would cancel the flow that has to apply the answer.
bool IsBusy(const Ref<IBackKeyHandler>& handler) {
  const Ref<Component> part = handler.As<Component>();
  const Ref<BaseView> view = part ? part->object->Get<BaseView>() : nullptr;
  return view && !view->Interactable();
}

// Whether another screen is about to show over the home: one that still loads, or what a busy bar of the home brings.
bool IsScreenComing() {
  return std::ranges::any_of(FindObjectsOfType<Presenter>(), [](const Ref<Presenter>& screen) {
    const Ref<BaseView> view = screen->View();
    return screen->IsOpening() || (view->IsVisible() && !view->Interactable());
  });
}

}  // namespace

void UIManager::RegisterBackKeyHandler(Ref<IBackKeyHandler> handler) {
  Drop(backKeyHandlers);
  if (handler && std::ranges::find(backKeyHandlers, handler) == backKeyHandlers.end())
    backKeyHandlers.push_back(handler);
}

void UIManager::UnregisterBackKeyHandler(Ref<IBackKeyHandler> handler) { Drop(backKeyHandlers, handler); }

void UIManager::SetGuardBackKey(Ref<const Object> guard, bool up) {
  Drop(backKeyGuards, guard);
  if (up) backKeyGuards.push_back(guard);
}

bool UIManager::IsGuardBackKey() const {
  return std::ranges::any_of(backKeyGuards, [](const Ref<const Object>& guard) { return bool(guard); });
}

void UIManager::GoBack() {
  if (!ready || IsGuardBackKey() || isTutorialGuardBackKey) return;
  if (CloseOpenDropdown()) return;
  Drop(backKeyHandlers);
  const auto lastFirst = std::views::reverse(backKeyHandlers);
  const auto top = std::ranges::find_if_not(lastFirst, &IsSuspended);
  if (top != lastFirst.end()) {
    backKeyTime = Time::Now();
    const Ref<IBackKeyHandler> handler = *top;
    if (!IsBusy(handler)) handler->OnPressBackKey();
    return;
  }
  if (Time::Now() - backKeyTime < DoubleTapSeconds) return;  // it was pressed twice, for the screen that has closed
  if (IHomeState::IsRunning() && !isAskingToQuit && !uiTransitionFade->IsOpen() && !IsScreenComing()) {
    ConfirmExitApplication().EndWith(GameManager::I()->currentGameState.Get()).Ignore();
  }
}

Task<> UIManager::ConfirmExitApplication() {
  isAskingToQuit = true;  // the back key can be pressed again while the dialog loads
  const Finally answered([this] { isAskingToQuit = false; });
  using SystemTextMaster::Translated;
  const bool quits = co_await DialogHelper::ShowConfirmDialog(
      Translated("アプリケーションを終了しますか？"), Translated("終了"), Translated("キャンセル"), UI::Canvas::Modal);
  if (quits) Application::I()->Quit();
}

}  // namespace Qel
