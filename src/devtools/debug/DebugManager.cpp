#include "devtools/debug/DebugManager.h"

#include "battle/server/WorldSnapshotComponentServer.h"
#include "engine/app/Option.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/ui/canvas/Canvas.h"
#include "shell/GameManager.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

const Registered<DebugManager> registered;
const Option debugOption(
    "debug", "", "show the developers' menu over every screen: figures, and the log. For --server: send figures");

}  // namespace

void DebugManager::Setup() {
  ready = true;
  if (!debugOption) return;
  WorldSnapshotComponentServer::sendsDebug = true;
  if (GameManager::IsServer()) return;
  Instantiate(BuiltinAssets::I()->LoadNow<Template>("DevTools/Debug/Menu.prefab"),
              UIManager::I()->GetCanvas(UI::Canvas::Debug)->object);
}

}  // namespace Qel
