/*
 * Hands over to StateBoot: a server does so at once, a client one frame later.
 */
#include "app/states/StateDebug.h"

#include "app/states/StateBoot.h"
#include "engine/task/Awaiters.h"

namespace Qel {
namespace {

const Registered<StateDebug> registered;

}  // namespace

void StateDebug::OnStart() { Boot().EndWith(this).Ignore(); }

Task<> StateDebug::Boot() {
  if (!GameManager::IsServer()) co_await NextFrame();
  SwitchTo<StateBoot>();
}

}  // namespace Qel
