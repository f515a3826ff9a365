#include "home/lobby/HomeBadgeManager.h"

#include "online/net/HomeRequest.h"
#include "online/net/HomeWebSocket.h"
#include "proto/home.pb.h"
#include "ui/framework/manager/IHomeState.h"

namespace Qel {
namespace {

const Registered<HomeBadgeManager> registered;

}  // namespace

Task<> HomeBadgeManager::Setup() {
  if (std::exchange(ready, true)) return {};
  HomeWebSocket::I()->Push().OnBadgeEvent.Add(this, [this] {
    if (IHomeState::IsRunning()) GetAndPublish().Ignore();
  });
  HomeRequest::I()->ForgetUser.Add(this, [this] { ReactiveBadge.SetValue(nullptr); });
  return {};
}

Task<> HomeBadgeManager::GetAndPublish(HomeRequestOption option) {
  const auto response = co_await HomeRequest::I()->Send<::Home::GetBadge>(std::move(option), {});
  isOutdated = response.Failed();
  if (!isOutdated) ReactiveBadge.SetValue(std::make_shared<const ::Home::GetBadge::Res>(response.Body()));
}

}  // namespace Qel
