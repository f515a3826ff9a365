#include "proto/home.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Missions.h"
#include "tools/homeserver/Players.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {
namespace {

constexpr size_t FriendCodeLength = 8;

void GetFollow(Call& call, const ::Home::GetFollow::Req& request, ::Home::GetFollow::Res& answer) {
  AnswerPage(call, request, FollowedBy(call.store, call.session.userId), answer);
}

void GetFollower(Call& call, const ::Home::GetFollower::Req& request, ::Home::GetFollower::Res& answer) {
  AnswerPage(call, request, FollowersOf(call.store, call.session.userId), answer);
}

void CheckOther(const Call& call, int64_t userId) {
  if (userId == call.session.userId || !IsPlayer(call.store, userId))
    throw Refusal(::enm::ERROR_PLAYER_NOT_FOUND, "there is no such other player");
}

void FollowWithinLimit(Call& call, int64_t userId) {
  const size_t most = size_t(Tuning(call.site, "FRIEND_01").param01());
  if (!Follow(call.store, call.session.userId, userId)) return;
  if (FollowedBy(call.store, call.session.userId).size() > most)
    throw Refusal(::enm::ERROR_FOLLOW_LIMIT, fmt::format("one may follow {} players", most));
  CountMission(call, call.session.userId, MissionTarget::Follow);
}

void AddFollow(Call& call, const ::Home::AddFollow::Req& request, ::Home::AddFollow::Res&) {
  CheckOther(call, request.userid());
  FollowWithinLimit(call, request.userid());
}

void RemoveFollow(Call& call, const ::Home::RemoveFollow::Req& request, ::Home::RemoveFollow::Res&) {
  call.store.Tables().Run("DELETE FROM follows WHERE follower = ? AND followed = ?",
                          {call.session.userId, request.userid()});
}

void SetFavorite(const Call& call, int64_t userId, bool isFavorite) {
  const auto changed =
      call.store.Tables().Run("UPDATE follows SET favourite = ? WHERE follower = ? AND followed = ? RETURNING 1",
                              {int64_t{isFavorite}, call.session.userId, userId});
  if (changed.empty()) throw Refusal(::enm::ERROR_DATA_MISMATCH, "only who is followed can be a favourite");
}

void AddFavorite(Call& call, const ::Home::AddFavorite::Req& request, ::Home::AddFavorite::Res&) {
  SetFavorite(call, request.userid(), true);
}

void RemoveFavorite(Call& call, const ::Home::RemoveFavorite::Req& request, ::Home::RemoveFavorite::Res&) {
  SetFavorite(call, request.userid(), false);
}

std::string ToLowercase(std::string text) {
  std::ranges::transform(text, text.begin(), [](unsigned char letter) { return std::tolower(letter); });
  return text;
}

// Those whose names begin with the text. The case of the letters A to Z does not matter.
void SearchPlayer(Call& call, const ::Home::SearchPlayer::Req& request, ::Home::SearchPlayer::Res& answer) {
  const std::string start = ToLowercase(request.text());
  std::vector<int64_t> found;
  for (const int64_t userId : call.store.Accounts()) {
    const auto profile = call.store.Load<::common::User>(userId).profile();
    if (userId != call.session.userId && profile.lastactivedate() != 0 &&
        ToLowercase(profile.name()).starts_with(start))
      found.push_back(userId);
  }
  AnswerPage(call, request, std::move(found), answer);
}

// A player's code is for life.
void GetFriendCode(Call& call, const ::Home::GetFriendCode::Req&, ::Home::GetFriendCode::Res& answer) {
  call.store.Load(call.session.userId, answer);
  if (!answer.friendcode().empty()) return;
  do {
    answer.set_friendcode(NewSecret().substr(0, FriendCodeLength));
  } while (call.store.FindAccount(KeyKind::FriendCode, answer.friendcode()));
  answer.set_lastupdatedate(call.site.clock.UnixTime());
  call.store.AddKey(KeyKind::FriendCode, answer.friendcode(), call.session.userId);
  call.store.Save(call.session.userId, answer);
}

int64_t OwnerOf(const Call& call, std::string friendCode) {
  const auto owner = call.store.FindAccount(KeyKind::FriendCode, ToLowercase(std::move(friendCode)));
  if (!owner) throw Refusal(::enm::ERROR_INVALID_FRIEND_CODE, "no player has that code");
  return *owner;
}

void InputFriendCode(Call& call, const ::Home::InputFriendCode::Req& request, ::Home::InputFriendCode::Res& answer) {
  WriteProfile(call, call.session.userId, OwnerOf(call, request.friendcode()), *answer.mutable_profile());
}

// Sent again, it changes nothing.
void FollowExchange(Call& call, const ::Home::FollowExchange::Req& request, ::Home::FollowExchange::Res&) {
  const int64_t owner = OwnerOf(call, request.friendcode());
  CheckOther(call, owner);
  FollowWithinLimit(call, owner);
  if (Follow(call.store, owner, call.session.userId)) CountMission(call, owner, MissionTarget::Follow);
}

void GetPlayerProfile(Call& call, const ::Home::GetPlayerProfile::Req& request, ::Home::GetPlayerProfile::Res& answer) {
  if (!IsPlayer(call.store, request.userid())) throw Refusal(::enm::ERROR_PLAYER_NOT_FOUND, "no such player");
  auto& player = *answer.mutable_player();
  WriteProfile(call, call.session.userId, request.userid(), *player.mutable_profile());
  *player.mutable_mainbullet() = Assets(call.store, call.site, request.userid()).MainCards();
}

const Domain follows([](Handlers& handlers) {
  handlers.Add(Access::Player, GetFollow);
  handlers.Add(Access::Player, GetFollower);
  handlers.Add(Access::Player, AddFollow);
  handlers.Add(Access::Player, RemoveFollow);
  handlers.Add(Access::Player, AddFavorite);
  handlers.Add(Access::Player, RemoveFavorite);
  handlers.Add(Access::Player, SearchPlayer);
  handlers.Add(Access::Player, GetFriendCode);
  handlers.Add(Access::Player, InputFriendCode);
  handlers.Add(Access::Player, FollowExchange);
  handlers.Add(Access::Player, GetPlayerProfile);
});

}  // namespace
}  // namespace Qel::Serving
