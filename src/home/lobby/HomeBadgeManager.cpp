/*
 * Keeps the player's badges current by asking the home server and publishing each good answer. A
 * push only sets a flag; Follow then asks until no push has come in during the last request, or
 * the home stops running.
 */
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
  // A second call must not add the listeners again, or each push would be handled twice.
  if (std::exchange(ready, true)) return {};
  HomeWebSocket::I()->Push().OnBadgeEvent.Add(this, [this] {
    hasNews = true;
    if (following.IsDone()) following = Follow();
  });
  HomeRequest::I()->ForgetUser.Add(this, [this] { ReactiveBadge.SetValue(nullptr); });
  return {};
}

Task<> HomeBadgeManager::Follow() {
  while (IHomeState::IsRunning() && std::exchange(hasNews, false)) co_await GetAndPublish();
}

Task<> HomeBadgeManager::GetAndPublish(HomeRequestOption option) {
  const int64_t userId = HomeWebSocket::I()->UserId();
  const auto response = co_await HomeRequest::I()->Send<::Home::GetBadge>(std::move(option), {});
  if (userId != HomeWebSocket::I()->UserId()) co_return;  // the next account must not see these badges
  // After a failure the last published badges stay.
  isOutdated = response.Failed();
  if (!isOutdated) ReactiveBadge.SetValue(std::make_shared<const ::Home::GetBadge::Res>(response.Body()));
}

}  // namespace Qel
