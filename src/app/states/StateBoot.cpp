/*
 * Sets up the systems that are not ready and leaves for the next state once all are. SetUpManagers
 * runs once, from OnStart, while FrameStep looks up the systems afresh in each frame and calls
 * Finish when none is unready. A server goes on to StateServerStart, a client to StateLogin.
 */
#include "app/states/StateBoot.h"

#include "app/states/StateLogin.h"
#include "app/states/StateServerStart.h"
#include "devtools/debug/UIDebugBoot.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"

namespace Qel {
namespace {

const Registered<StateBoot> registered;
const RegisteredDestination<StateBoot> destination(Destination::Boot);

std::vector<Ref<IGameSystem>> UnreadySystems() {
  std::vector<Ref<IGameSystem>> systems = FindObjectsOfType<IGameSystem>();
  std::erase_if(systems, [](const Ref<IGameSystem>& system) { return system->IsReady(); });
  return systems;
}

std::string NameOf(const IGameSystem& system) { return TypeName(typeid(system)); }

}  // namespace

Task<> StateBoot::SetUpManagers() {
  co_await UIDebugBoot::Choose();
  for (const Ref<IGameSystem>& system : UnreadySystems()) {
    // The Setup of an earlier system may have destroyed this one since the list was made.
    if (!system) continue;
    const std::string name = NameOf(*system);
    // A set-up that throws is logged and does not keep the remaining systems from theirs.
    try {
      system->Setup();
    } catch (...) {
      Log::Failure("the set-up of " + name);
    }
  }
  warningTime = Time::Real() + WarningSeconds;
}

void StateBoot::FrameStep() {
  const std::vector<Ref<IGameSystem>> unready = UnreadySystems();
  if (unready.empty()) {
    Input::I()->gyroscopeEnabled = true;
    return Finish();
  }
  if (Time::Real() < warningTime) return;
  // Real time never reaches infinity, so the warnings come once. The same value holds them back
  // until SetUpManagers has ended.
  warningTime = std::numeric_limits<double>::infinity();
  for (const Ref<IGameSystem>& system : unready) Log::Warning("the boot is still waiting for {}", NameOf(*system));
}

void StateBoot::Finish() {
  if (GameManager::IsServer()) {
    SwitchTo<StateServerStart>();
  } else {
    SwitchTo<StateLogin>({.fromIntroduction = false, .needLinkAccountAfterLogin = false});
  }
}

}  // namespace Qel
