/*
 * Turns a friend code into a mutual follow in two requests, with the player's consent between
 * them. The first finds the owner of the code, and the second makes the exchange, after which
 * RelationshipService gets the owner's profile. FollowEachOther returns the last result, and
 * FollowByFriendCode gives the one for an invalid code a message of its own.
 */
#include "home/community/FriendCode.h"

#include <algorithm>

#include "engine/text/RichText.h"
#include "home/community/RelationshipService.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"

namespace Qel {
namespace {

// Accepts 1 to 16 letters or digits, so other text costs no request. The letters are taken as
// unsigned char because std::isalnum is undefined for negative values.
bool IsCode(std::string_view text) {
  constexpr size_t Longest = 16;
  return !text.empty() && text.size() <= Longest &&
         std::ranges::all_of(text, [](unsigned char letter) { return std::isalnum(letter); });
}

template <class Rpc>
Task<HomeResponse<typename Rpc::Res>> SendFriendCode(std::string code) {
  HomeRequestOption option = HomeRequestOption::Cancellation();
  option.AddIgnoreError(::enm::ERROR_INVALID_FRIEND_CODE);
  typename Rpc::Req request;
  request.set_friendcode(std::move(code));
  return HomeRequest::I()->Send<Rpc>(std::move(option), std::move(request));
}

// Returns the result of the last request.
Task<::enm::Result> FollowEachOther(std::string code) {
  if (!IsCode(code)) co_return ::enm::ERROR_INVALID_FRIEND_CODE;
  const auto search = co_await SendFriendCode<::Home::InputFriendCode>(code);
  if (search.Failed()) co_return search.Result();
  // Refers into `search`, which lives in the coroutine's frame and so outlasts the dialog and the
  // second request.
  const ::common::Profile& owner = search.Body().profile();
  // The player's own code ends without a word, and so does a refusal below.
  if (UserManager::I()->IsMySelf(owner.userid())) co_return ::enm::SUCCESS;

  const std::string name = RichText::Escape(owner.name());
  const bool follows = co_await DialogHelper::ShowConfirmDialog(TextOf(TextUIFollow::MUTAL_FOLLOW_CONFIRM, name), "OK",
                                                                "CANCEL", UI::Canvas::Modal);
  if (!follows) co_return ::enm::SUCCESS;
  const auto exchange = co_await SendFriendCode<::Home::FollowExchange>(code);
  if (exchange.Succeeded()) {
    RelationshipService::I()->OnFollowExchange(owner);
    co_await DialogHelper::ShowInformationDialog(TextOf(TextUIFollow::MUTAL_FOLLOW_SUCCESS, name), UI::Canvas::Modal);
  }
  co_return exchange.Result();
}

}  // namespace

Task<> FollowByFriendCode(std::string code) {
  // A malformed code and one that the server rejects end up here alike.
  if (co_await FollowEachOther(std::move(code)) != ::enm::ERROR_INVALID_FRIEND_CODE) co_return;
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUIFollow::FRIEND_CODE_SEARCH_FAILED_PLAYER_NOT_FOUND),
                                               UI::Canvas::Modal);
}

}  // namespace Qel
