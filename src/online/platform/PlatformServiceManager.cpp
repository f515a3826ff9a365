/*
 * Connects the game to push messages, short links, achievements and the account link. Setup
 * reports ready at once and checks the push service in the background; only if that passes are
 * links listened to and notifications requested. Tokens move through tokenStatus, which
 * OnTokenReceived, SendNotificationToken and ResetNotificationToken share. Achievement calls
 * translate between the game's ids and the service's through the settings table and keep the last
 * states that were loaded.
 */
#include "online/platform/PlatformServiceManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/net/Url.h"
#include "engine/platform/Platform.h"
#include "engine/task/Combine.h"
#include "online/net/HomeRequest.h"
#include "online/platform/GooglePlayGamesLinkLogicImpl.h"
#include "online/platform/LocalGamesService.h"
#include "online/platform/UrlSchemeReceiver.h"
#include "proto/home.pb.h"

namespace Qel {
namespace {

using namespace Achievements;

constexpr double TokenPollSeconds = 0.1;

const Registered<PlatformServiceManager> registered;

// Returns the service's result. A failure is logged and returns nothing.
template <class T>
Task<Outcome<T>> Attempt(std::string what, Task<T> call) {
  Outcome<T> outcome = co_await Try(std::move(call));
  if (outcome.template FailedWith<std::exception>())
    Log::Warning("{} has failed: {}", what, Log::Describe(outcome.failure));
  co_return outcome;
}

// The token is copied into the request before anything waits, so the reference needs to last only
// for the call, even if notificationToken changes while the request is under way.
Task<HomeResponse<::Home::UpdateNotificationToken::Res>> SendToken(HomeRequestOption option, const std::string& token) {
  ::Home::UpdateNotificationToken::Req request;
  request.set_token(token);
  return HomeRequest::I()->Send<::Home::UpdateNotificationToken>(std::move(option), std::move(request));
}

// The first row with this value.
template <class Value>
const AchievementData* FindRow(const AchievementSettings* table, Value AchievementData::* column, const Value& value) {
  // The row belongs to the table, so the pointer is good only as long as the table is there and
  // unchanged. Without a table nothing is found.
  if (!table) return nullptr;
  const auto row = std::ranges::find(table->achievements, value, column);
  return row == table->achievements.end() ? nullptr : &*row;
}

}  // namespace

void PlatformServiceManager::Fields(FieldVisitor& f) {
  f("waitTokenSec", waitTokenSec);
  f("achievementSettings", achievementSettings);
  f("shortLinkDomain", shortLinkDomain);
  f("applicationId", applicationId);
}

void PlatformServiceManager::Setup() {
  // Set before the services are checked, so a slow or absent service can't hold up whoever waits
  // for IsReady.
  isReady = true;
  // Only fills a gap: a games service that the platform already has stays.
  if (!Platform::I()->games) Platform::I()->games = MakeOwn<LocalGamesService>();
  StartServices().EndWith(this).Ignore();
}

Task<> PlatformServiceManager::StartServices() {
  const bool available = co_await Platform::I()->push->CheckAvailable();
  // Leaves tokenStatus at None and isInitializedFirebase false, so SendNotificationToken returns
  // false without waiting and the request for permission does nothing.
  if (!available) co_return;
  Platform::I()->shortLinks->linkReceived.Add(this, &PlatformServiceManager::OnDynamicLinkReceived);
  // Set although no token has been asked for yet, so that a SendNotificationToken from now on
  // waits for one.
  tokenStatus = TokenStatus::WaitForReceive;
  isInitializedFirebase = true;
}

void PlatformServiceManager::OnDestroy() { accountLinkLogic.Reset(); }

Ref<IAccountLinkLogic> PlatformServiceManager::AccountLink() {
  // Made at the first call and kept until OnDestroy, so later callers share the same sign-in
  // state. They get a reference; the manager stays the owner.
  if (!accountLinkLogic) accountLinkLogic = MakeOwn<GooglePlayGamesLinkLogicImpl>();
  return accountLinkLogic.Get();
}

void PlatformServiceManager::RequestFirebaseMessagingPermission() {
  // The flag is touched only once the services are ready, so a call that comes too early doesn't
  // use up the one request.
  if (!isInitializedFirebase || std::exchange(isRequestedFirebaseMessagingPermission, true)) return;
  IPushService& push = *Platform::I()->push;
  // Listens before it asks, so that a token arriving during the request isn't missed.
  push.tokenReceived.Add(this, &PlatformServiceManager::OnTokenReceived);
  Attempt("the request for notifications", push.RequestPermission()).EndWith(this).Ignore();
}

void PlatformServiceManager::OnTokenReceived(const std::string& token) {
  notificationToken = token;
  // Each new token returns the status to Received, also after Success or Failed, so that
  // SendNotificationToken can send again.
  tokenStatus = TokenStatus::Received;
  // Sent without waiting for the result, and the status stays Received. An empty token is stored
  // but not sent.
  if (!token.empty()) SendToken(HomeRequestOption::Pass(), token).Ignore();
}

Task<bool> PlatformServiceManager::SendNotificationToken() {
  // Waits only in WaitForReceive. With waitTokenSec at 10, it looks every 0.1 seconds and gives up
  // after about 10.
  const double deadline = Time::Real() + waitTokenSec;
  while (tokenStatus == TokenStatus::WaitForReceive && Time::Real() < deadline) co_await Delay(TokenPollSeconds);
  // Only Received goes on. After a finished sending the status is Success or Failed, so another
  // call returns false until a new token arrives.
  if (tokenStatus != TokenStatus::Received || notificationToken.empty()) co_return false;

  tokenStatus = TokenStatus::Sending;
  const auto response = co_await SendToken(HomeRequestOption::Default(), notificationToken);
  tokenStatus = response.Succeeded() ? TokenStatus::Success : TokenStatus::Failed;
  co_return response.Succeeded();
}

void PlatformServiceManager::ResetNotificationToken() {
  // With None, SendNotificationToken returns false at once instead of waiting, until
  // OnTokenReceived sets a status again.
  tokenStatus = TokenStatus::None;
  notificationToken.clear();
}

void PlatformServiceManager::SubscribeTopic(std::string topic) {
  Attempt("subscribing", Platform::I()->push->SetSubscribed(std::move(topic), true)).EndWith(this).Ignore();
}

void PlatformServiceManager::UnsubscribeTopic(std::string topic) {
  Attempt("unsubscribing", Platform::I()->push->SetSubscribed(std::move(topic), false)).EndWith(this).Ignore();
}

std::vector<AchievementData> PlatformServiceManager::GetAchievementSettings(AchievementType type) const {
  std::vector<AchievementData> rows;
  // Works on a copy, so the filter below leaves the shared settings whole. Without settings the
  // result is empty.
  if (achievementSettings) rows = achievementSettings->achievements;
  std::erase_if(rows, [&](const AchievementData& row) { return row.type != type; });
  return rows;
}

Task<AchievementStates> PlatformServiceManager::LoadAchievementStatus() {
  const auto loaded = co_await Attempt("loading the achievements", Platform::I()->games->LoadAchievements());
  // A failed load returns the states from the last good one, which are cleared only after this
  // point.
  if (!loaded) co_return achievementStateDict;

  achievementStateDict.clear();
  for (const GamesAchievement& achievement : *loaded.value) {
    // An achievement whose id has no row in the settings is left out, since the game has no number
    // for it.
    if (const auto* row = FindRow(achievementSettings.Get(), &AchievementData::androidId, achievement.id)) {
      achievementStateDict[row->achievementId] = {achievement, row->achievementId};
    }
  }
  co_return achievementStateDict;
}

Task<bool> PlatformServiceManager::ReportAchievement(int achievementId, float progress) {
  const auto* row = FindRow(achievementSettings.Get(), &AchievementData::achievementId, achievementId);
  const auto known = achievementStateDict.find(achievementId);
  const bool isCompleted = known != achievementStateDict.end() && known->second.completed;
  // Written as a negation so that a progress that is not a number is refused too. Before the first
  // load no state is known, so a completion is reported even if the service already has it.
  if (!row || isCompleted || !(progress >= IGamesService::Complete)) co_return false;

  const auto reported =
      co_await Attempt("reporting an achievement",
                       Platform::I()->games->ReportProgress(row->OsAchievementId(), IGamesService::Complete));
  if (!reported || !*reported.value) co_return false;
  // Refreshes the known states, so that a repeated report is normally stopped above. If this load
  // fails, the old states stay and the report still counts as done.
  co_await LoadAchievementStatus();
  co_return true;
}

Task<std::optional<std::string>> PlatformServiceManager::CreateShortDynamicLink(std::string url) {
  Url::Parse(url);  // an invalid URL throws here, as the caller's error and not the service's
  const ShortLinkRequest request{.longLink = url, .domainPrefix = shortLinkDomain, .applicationId = applicationId};
  const auto link = co_await Attempt("shortening a link", Platform::I()->shortLinks->Shorten(request));
  // After a failure the outcome holds no value, so the caller gets nothing and the log has the
  // reason.
  co_return link.value;
}

void PlatformServiceManager::OnDynamicLinkReceived(const std::string& link) {
  // These links needn't begin with one of the receiver's targetSchemes; with the check, such a
  // link would be dropped without a word.
  UrlSchemeReceiver::I()->Receive(link, /*skipSchemeCheck=*/true);
}

}  // namespace Qel
