#include "devtools/debug/UIDebugMenu.h"

#include "battle/cockpit/Cockpit.h"
#include "battle/player/PlayerShared.h"
#include "battle/session/StateBattle.h"
#include "devtools/debug/ReadOuts.h"
#include "devtools/debug/UIDebugLogWindow.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<UIDebugMenu> registered;

std::string ReadViewedPlayer() {
  const Ref<StateBattle> battle = GameManager::I()->currentGameState.As<StateBattle>();
  return battle && battle->cockpit ? UIDebugShow::Player(battle->cockpit->targetPlayer.Get()) : std::string();
}

}  // namespace

void UIDebugMenu::Fields(FieldVisitor& f) {
  f("menu", menu);
  f("readOuts", readOutColumn);
  f("logWindow", logWindow);
}

void UIDebugMenu::OnCreate() {
  Add("FPS", UIDebugShow::Fps());
  Add("System", &UIDebugShow::System);
  Add("Device", &UIDebugShow::Device);
  Add("Server", &UIDebugShow::Server);
  Add("Player", &ReadViewedPlayer);
  Add("Control", &UIDebugShow::Control);
  ToolPanel(menu).AddButton("Log", [this] { logWindow->SetWindowVisible(!logWindow->IsWindowVisible()); });
}

void UIDebugMenu::Add(std::string caption, std::function<std::string()> read) {
  const Ref<SceneObject> box =
      Instantiate(BuiltinAssets::I()->LoadNow<Template>("DevTools/Debug/ReadOut.prefab"), readOutColumn);
  readOuts.push_back({ToolPanel(menu).AddToggle(std::move(caption), [] {}), box, std::move(read)});
}

void UIDebugMenu::FrameStep() {
  for (const ReadOut& readOut : readOuts) {
    const std::string text = readOut.toggle->IsOn() ? readOut.read() : std::string();
    readOut.box->SetActive(!text.empty());
    if (!text.empty()) readOut.box->GetInChildren<Text>()->SetText(text);
  }
}

}  // namespace Qel
