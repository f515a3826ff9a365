/*
 * Runs a state's online work and turns its failure into a reboot. Begin puts the flow under
 * Supervise, which shows the network dialog and then has HomeRequest prepare the reboot.
 * HomeRequest's DoReboot event leads back here, to GoBoot.
 */
#include "app/states/OnlineState.h"

#include "app/states/StateBoot.h"
#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "home/net/HomeRequest.h"

namespace Qel {

void OnlineState::OnCreate() {
  HomeRequest::I()->DoReboot.Add(this, [this] {
    if (!IsDoomed()) GoBoot();
  });
}

void OnlineState::Begin(Task<> flow) { Supervise(flow.EndWith(this)).EndWith(this).Ignore(); }

Task<> OnlineState::Supervise(Task<> flow) {
  const Outcome<void> outcome = co_await Try(std::move(flow));
  // A flow that stops while the state itself is going away is nothing to tell the player.
  if (outcome || IsDoomed()) co_return;
  const std::string reason = Log::Describe(outcome.failure);
  Log::Warning("{} has failed: {}", Class().name, reason);
  // Even a dialog that can't be shown must lead on.
  co_await Try(HomeRequest::I()->ShowNetworkDialog(NetworkButtonMode::RETRY, reason));
  co_await Reboot();
}

Task<> OnlineState::Reboot() { return HomeRequest::I()->PrepareReboot(); }

void OnlineState::GoBoot() { SwitchTo<StateBoot>(); }

}  // namespace Qel
