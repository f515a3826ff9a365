/*
 * Opens and closes the tips window and the mini game window, which is loaded when it is first
 * needed. Calls that arrive during the load only change isOpenMinigame and openMiniGame.
 * LoadAndOpenMiniGame reads both once the window is there, so the latest request wins.
 */
#include "engine/base/Finally.h"
#include "engine/scene/Search.h"
#include "ui/framework/dialogs/NetworkDialog.h"
#include "ui/framework/manager/IMiniGameWindow.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITipsWindow.h"

namespace Qel {
namespace {

constexpr const char* MiniGamePath = "UI/System/UIMiniGame";

}  // namespace

void UIManager::OpenTips() { uiTipsWindow->Open(); }

void UIManager::CloseTips() { uiTipsWindow->Close().Ignore(); }

int UIManager::OpenMiniGame(std::function<void(IMiniGameWindow&)> open) {
  isOpenMinigame = true;
  openMiniGame = std::move(open);
  const int opening = ++miniGameOpenings;
  if (!isLoadingMinigame) LoadAndOpenMiniGame().Ignore();
  return opening;
}

Task<> UIManager::LoadAndOpenMiniGame() {
  if (!uiMiniGame) {
    isLoadingMinigame = true;
    // Lowers the flag at the end of this block, even if the load throws, so a later opening can
    // try again. It must be down before the CloseMiniGame below, which would otherwise return
    // early and leave the window registered.
    const Finally loaded([this] { isLoadingMinigame = false; });
    uiMiniGame = co_await Register<IMiniGameWindow>(UI::Canvas::System, MiniGamePath, this);
    // Nothing goes on until the player has answered this dialog, so the window must not cover it.
    const Ref<NetworkDialog> question = FindObjectOfType<NetworkDialog>();
    if (question && uiMiniGame) {
      uiMiniGame.As<Component>()->object->SetSiblingIndex(question->object->SiblingIndex());
    }
  }
  if (!uiMiniGame) throw std::runtime_error(std::string("the template ") + MiniGamePath + " is missing");
  if (isOpenMinigame) {
    std::exchange(openMiniGame, nullptr)(*uiMiniGame);
  } else {
    CloseMiniGame();
  }
}

void UIManager::CloseMiniGame() {
  isOpenMinigame = false;
  if (isLoadingMinigame || !uiMiniGame) return;
  std::exchange(uiMiniGame, nullptr)->Close();
  Unregister(MiniGamePath, this);
}

// An opener can close only its own opening: after openings 1 and 2, CloseMiniGame(1) does nothing.
void UIManager::CloseMiniGame(int opening) {
  if (opening == miniGameOpenings) CloseMiniGame();
}

}  // namespace Qel
