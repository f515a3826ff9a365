// How the home follows the invitations that have opened the game.

#include <charconv>

#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "home/community/FriendCode.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/platform/UrlSchemeReceiver.h"
#include "online/team/TeamManager.h"
#include "proto/home.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"

namespace Qel {
namespace {

// Accepts a text only if all of it is one decimal int32: "42" gives 42, while "", "42a", " 42" and
// "99999999999" give nothing. A leading minus passes, so "-5" gives -5.
std::optional<int32_t> ToNumber(std::string_view text) {
  int32_t number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

}  // namespace

void StateHomeOnline::OpenForLinks() {
  // Must be set before the receiver gets the handler, because ProcessUrlSchema turns down a link
  // while the flag is false.
  canFollowLinks = true;
  UrlSchemeReceiver::I()->ProcessParsedData(std::bind_front(&StateHomeOnline::ProcessUrlSchema, this));
}

Task<bool> StateHomeOnline::ProcessUrlSchema(ParsedData link) {
  // Taking the flag lets one link through at a time; a second one that arrives meanwhile gets
  // false. Once the home is being left, the flag is not even touched.
  if (isLeaving || !std::exchange(canFollowLinks, false)) co_return false;
  // Try turns an exception into a value, so a link that fails still reaches OpenForLinks below and
  // does not block those after it.
  const Outcome<void> followed = co_await Try(Follow(std::move(link)).EndWith(this));
  if (followed.FailedWith<Cancelled>()) co_return false;  // the home was left meanwhile
  if (!followed) Log::Warning("a link could not be followed: {}", Log::Describe(followed.failure));
  OpenForLinks();
  co_return true;
}

// Only picks the handler and passes its task on. An unknown type yields an empty task, so such a
// link counts as followed and the next one can come.
Task<> StateHomeOnline::Follow(ParsedData link) {
  const std::string type = link.Get("Type");
  if (type == "InviteCustomBattle") return ProcessInviteCustomBattle(std::move(link));
  if (type == "InviteGame") return ProcessInviteGame(std::move(link));
  if (type == "InviteTeam") return ProcessInviteTeam(std::move(link));
  return {};
}

Task<> StateHomeOnline::ProcessInviteCustomBattle(ParsedData link) {
  const std::optional<int32_t> matchingId = ToNumber(link.Get("MatchingId"));
  const Ref<TeamManager> team = TeamManager::I();
  // In a team only the host may take the others to a room, so a plain member's invitation ends
  // here, before anything is downloaded.
  if (!matchingId || (team->IsTeaming() && !team->IsTeamHost())) co_return;
  // The number is not joined at once: it is handed to the input dialog as its first value, and the
  // player still confirms there.
  if (co_await LoadDataRequiredForBattle()) co_await ProcessJoinCustomBattle(*matchingId);
}

Task<> StateHomeOnline::ProcessInviteGame(ParsedData link) {
  co_await ParamTextCatalog::I()->Load(TextType::TextUIFollow, /*useCache=*/true);
  co_await FollowByFriendCode(link.Get("FriendCode"));
}

Task<> StateHomeOnline::ProcessInviteTeam(ParsedData link) {
  const std::optional<int32_t> teamId = ToNumber(link.Get("TeamId"));
  // Whoever is in a team already is not asked, and stays in it.
  if (!teamId || TeamManager::I()->IsTeaming()) co_return;
  co_await ParamTextCatalog::I()->Load(TextType::TextUITeam, /*useCache=*/true);
  const bool joins = co_await DialogHelper::ShowConfirmDialog(
      TextOf(TextUITeam::JOIN_TEAM_CONFIRM), TextOf(TextUITeam::JOIN_TEAM_CONFIRM_OK),
      TextOf(TextUITeam::JOIN_TEAM_CONFIRM_CANCEL), UI::Canvas::Modal);
  if (!joins) co_return;
  const auto response = co_await TeamManager::I()->JoinTeamByUriScheme(*teamId, link.raw);
  // Only a missing team gets a message here; with other results the flow ends without one.
  if (response.Result() == ::enm::ERROR_HOME_TEAM_NOT_FOUND) {
    co_await DialogHelper::ShowInformationDialog(TextOf(TextUITeam::JOIN_TEAM_NOT_FOUND), UI::Canvas::Modal);
  }
}

}  // namespace Qel
