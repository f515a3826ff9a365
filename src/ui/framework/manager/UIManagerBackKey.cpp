#include "engine/app/Application.h"
#include "engine/base/Finally.h"
#include "online/masterdata/texts/SystemTextMaster.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/BackKeyHandler.h"
#include "ui/framework/manager/IHomeState.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

// Removes `leaving`, and every entry that has been destroyed.
template <class T>
void Drop(std::vector<Ref<T>>& list, Ref<T> leaving = nullptr) {
  std::erase_if(list, [leaving](const Ref<T>& member) { return !member || member == leaving; });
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
  Drop(backKeyHandlers);
  if (!backKeyHandlers.empty()) {
    backKeyHandlers.back()->OnPressBackKey();
  } else if (IHomeState::IsRunning() && !isAskingToQuit) {
    ConfirmExitApplication().Ignore();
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
