#pragma once

#include <algorithm>
#include <vector>

#include "proto/enumeration.pb.h"
#include "tools/homeserver/Handlers.h"

// How players see each other.
namespace Qel::Serving {

// Whether there is such an account, and it has been played.
bool IsPlayer(Store& store, int64_t userId);
// Writes the player's profile as `viewer` sees it: with the relationship between the two.
void WriteProfile(Context& context, int64_t viewer, int64_t userId, ::common::Profile& profile);

// Returns false if nothing changes: who is followed already, who is no player, and the follower.
bool Follow(Store& store, int64_t follower, int64_t followed);
std::vector<int64_t> FollowedBy(Store& store, int64_t userId);
std::vector<int64_t> FollowersOf(Store& store, int64_t userId);

// In the order that a list of players is shown in.
std::vector<int64_t> SortPlayers(Store& store, int64_t viewer, std::vector<int64_t> userIds, ::enm::PlayerSort sort,
                                 bool descending);

// Answers a call that asks for one page of a list of players, such as GetFollow.
template <class Request, class Response>
void AnswerPage(Call& call, const Request& request, std::vector<int64_t> userIds, Response& answer) {
  constexpr int LargestPage = 100;
  if (request.offset() < 0 || request.limit() < 1 || request.limit() > LargestPage)
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "a page has 1 to 100 players");
  const int64_t viewer = call.session.userId;
  userIds = SortPlayers(call.store, viewer, std::move(userIds), request.sort(), request.desc());
  const int64_t end = std::min<int64_t>(std::ssize(userIds), int64_t{request.offset()} + request.limit());
  for (int64_t index = request.offset(); index < end; ++index)
    WriteProfile(call, viewer, userIds[index], *answer.add_profile());
  answer.set_totalcount(static_cast<int>(userIds.size()));
}

}  // namespace Qel::Serving
