/*
 * Links the player's account with a Google sign-in by way of the home server. Authenticate has to
 * succeed first: it stores the third-party user id and, if the server reports one, the account
 * already linked to it. LinkAccount needs the id, MigrateAccount needs both, and each returns
 * false without them.
 */
#include "online/platform/GooglePlayGamesLinkLogicImpl.h"

#include "engine/base/Log.h"
#include "engine/platform/Platform.h"
#include "engine/task/Combine.h"
#include "online/net/HomeRequest.h"
#include "online/platform/DeviceUtility.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"

namespace Qel {
namespace {

constexpr auto ThirdParty = ::enm::THIRD_PARTY_TYPE_GOOGLE;
constexpr const char* Scope = "openid";

template <class Rpc>
auto Send(typename Rpc::Req request) {
  return HomeRequest::I()->Send<Rpc>(HomeRequestOption::Cancellation(), std::move(request));
}

std::optional<AccountInfo> LinkedAccountOf(const ::Home::AuthThirdParty::Res& answer) {
  // No info means that the server named no linked account; MigrateAccount then has nothing to take
  // over.
  if (!answer.has_thirdpartyinfo()) return std::nullopt;
  const auto& info = answer.thirdpartyinfo();
  return AccountInfo{.userCode = info.usercode(),
                     .userId = info.userid(),
                     .playerName = info.playername(),
                     .iconId = info.iconno(),
                     .battleRank = info.battlerank(),
                     .lastActiveDate = info.lastactivedate()};
}

}  // namespace

// Works in three steps: the server opens the attempt and gives a state, the games service gives a
// code, and the server confirms the two together. A failed step ends it with false.
Task<bool> GooglePlayGamesLinkLogicImpl::Authenticate() {
  ::Home::GetThirdPartyAuthState::Req opening;
  opening.set_thirdpartytype(ThirdParty);
  const auto opened = co_await Send<::Home::GetThirdPartyAuthState>(opening);
  if (opened.Failed()) co_return false;

  const std::optional<std::string> code = co_await Platform::I()->games->SignIn(Scope);
  if (!code) co_return false;

  ::Home::AuthThirdParty::Req proof;
  proof.set_thirdpartytype(ThirdParty);
  proof.set_code(*code);
  // The state from the first answer goes back with the code, which ties the sign-in to the attempt
  // that the server opened.
  proof.set_state(opened.Body().state());
  const auto confirmed = co_await Send<::Home::AuthThirdParty>(proof);
  if (confirmed.Failed()) co_return false;

  // Stored only after the last step, so a failed attempt leaves the results of an earlier one in
  // place.
  thirdPartyUserId = confirmed.Body().thirdpartyuserid();
  accountInfo = LinkedAccountOf(confirmed.Body());
  co_return true;
}

// Sends nothing; it gives what the last successful Authenticate stored.
Task<std::optional<AccountInfo>> GooglePlayGamesLinkLogicImpl::GetLinkedAccountInfo() { co_return accountInfo; }

Task<bool> GooglePlayGamesLinkLogicImpl::LinkAccount() {
  if (thirdPartyUserId.empty()) co_return false;
  ::Home::LinkThirdParty::Req request;
  request.set_deviceid(DeviceUtility::GetDeviceId());
  *request.mutable_deviceinfo() = DeviceUtility::GetDeviceInfo();
  request.set_thirdpartyuserid(thirdPartyUserId);
  const auto linked = co_await Send<::Home::LinkThirdParty>(request);
  co_return linked.Succeeded();
}

Task<bool> GooglePlayGamesLinkLogicImpl::MigrateAccount() {
  if (thirdPartyUserId.empty() || !accountInfo) co_return false;
  // Try turns an exception into a value, so the failure can be logged and reported as false.
  const auto stored = co_await Try(UserManager::I()->CreatedUser(accountInfo->userCode, accountInfo->userId));
  if (!stored) {
    Log::Failure("the linked account can't be stored", stored.failure);
    co_return false;
  }
  // Cleared only once the account is stored; after a failure the flag keeps its value.
  UserManager::I()->isRecoveringAccount = false;
  co_return true;
}

}  // namespace Qel
