#include "home/rooms/CustomRoomManager.h"

#include "home/rooms/CustomRoomWaiting.h"
#include "shell/GameManager.h"
#include "shell/GameState.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {
namespace {

const Registered<CustomRoomManager> registered;

}  // namespace

Task<> CustomRoomManager::Setup() {
  isReady = true;
  return {};
}

Task<> CustomRoomManager::SetWaiting(bool shown) {
  isWaiting = shown;
  if (following.IsDone()) following = Follow();
  return following;
}

Task<> CustomRoomManager::Follow() {
  if (!customRoomWaitingPresenter && isWaiting) {
    customRoomWaitingPresenter = co_await UIManagerExtension::Register<CustomRoomWaitingPresenter>(
        UI::Canvas::Common, HomeUI::CUSTOM_ROOM_WAITING, GameManager::I()->currentGameState);
  }
  const Ref<CustomRoomWaitingPresenter> window = customRoomWaitingPresenter;
  while (window && window->View()->IsVisible() != isWaiting) {
    co_await (isWaiting ? window->Run() : window->FinishClosing());
  }
}

}  // namespace Qel
