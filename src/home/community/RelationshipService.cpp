/*
 * Keeps one record for each user id and lets the server's answers change it. The lists go through
 * GetPage, which registers each profile it receives, and the follow and favourite calls go through
 * Change, which alters the record after the server's consent and then raises
 * OnRelationshipChanged. Registering alone raises no event.
 */
#include "home/community/RelationshipService.h"

#include "core/OpenViewCancelledException.h"
#include "online/net/HomeRequest.h"
#include "proto/home.pb.h"

namespace Qel {
namespace {

// Serves each call that answers with a page of profiles. The request may come with fields of its
// own, as the search text does, and gets the paging fields here.
template <class Rpc>
Task<RelationshipService::Page> GetPage(RelationshipService::Query query, typename Rpc::Req request = {}) {
  request.set_offset(query.offset);
  request.set_limit(query.limit);
  request.set_sort(query.sort);
  request.set_desc(query.desc);
  const auto answer = co_await HomeRequest::I()->Send<Rpc>(HomeRequestOption::Cancellation(), std::move(request));
  if (answer.Failed()) throw OpenViewCancelledException();
  RelationshipService::Page page{.totalCount = answer.Body().totalcount()};
  for (const auto& profile : answer.Body().profile()) {
    page.players.push_back(RelationshipService::I()->RegisterByProfile(profile));
  }
  co_return page;
}

// `apply` changes the record after the server has confirmed it.
template <class Rpc>
Task<> Change(std::shared_ptr<::common::Profile> player, void (*apply)(::common::Profile&)) {
  typename Rpc::Req request;
  request.set_userid(player->userid());
  const auto answer = co_await HomeRequest::I()->Send<Rpc>(HomeRequestOption::Cancellation(), std::move(request));
  if (answer.Failed()) co_return;
  // The record is held by a shared pointer, so it outlives the wait. It may have been registered
  // anew meanwhile, so `apply` works on its present state.
  apply(*player);
  RelationshipService::I()->OnRelationshipChanged(*player);
}

template <bool follows>
void SetFollow(::common::Profile& player) {
  // The count moves only together with the flag: 10 followers become 11, but stay 11 if a profile
  // registered during the request already had the follow.
  if (player.relationship().follow() == follows) return;
  player.mutable_relationship()->set_follow(follows);
  player.set_followernum(player.followernum() + (follows ? 1 : -1));
}

template <bool isFavorite>
void SetFavorite(::common::Profile& player) {
  player.mutable_relationship()->set_favorite(isFavorite);
}

}  // namespace

Task<RelationshipService::Page> RelationshipService::Follows(Query query) { return GetPage<::Home::GetFollow>(query); }

Task<RelationshipService::Page> RelationshipService::Followers(Query query) {
  return GetPage<::Home::GetFollower>(query);
}

Task<RelationshipService::Page> RelationshipService::SearchPlayer(std::string playerName, Query query) {
  ::Home::SearchPlayer::Req request;
  request.set_text(std::move(playerName));
  return GetPage<::Home::SearchPlayer>(query, std::move(request));
}

Relationship RelationshipService::RegisterByProfile(const ::common::Profile& profile) {
  auto& player = relationships[profile.userid()];
  // A known record is overwritten in place, not replaced, since rows and cards hold pointers to
  // it.
  if (!player) player = std::make_shared<::common::Profile>();
  *player = profile;
  return player;
}

Relationship RelationshipService::Find(int64_t userId) const {
  const auto found = relationships.find(userId);
  return found == relationships.end() ? nullptr : found->second;
}

Task<> RelationshipService::FollowUser(int64_t userId) {
  // Find comes first because the index operator would add a null record for an unknown id.
  if (!Find(userId)) return {};
  return Change<::Home::AddFollow>(relationships[userId], &SetFollow<true>);
}

Task<> RelationshipService::UnfollowUser(int64_t userId) {
  // Together with the check in AddFavoriteUser, this keeps the client from making a favourite of
  // somebody whom the player doesn't follow.
  if (const auto player = Find(userId); !player || player->relationship().favorite()) return {};
  return Change<::Home::RemoveFollow>(relationships[userId], &SetFollow<false>);
}

Task<> RelationshipService::AddFavoriteUser(int64_t userId) {
  if (const auto player = Find(userId); !player || !player->relationship().follow()) return {};
  return Change<::Home::AddFavorite>(relationships[userId], &SetFavorite<true>);
}

Task<> RelationshipService::RemoveFavoriteUser(int64_t userId) {
  if (!Find(userId)) return {};
  return Change<::Home::RemoveFavorite>(relationships[userId], &SetFavorite<false>);
}

void RelationshipService::OnFollowExchange(const ::common::Profile& other) {
  // Comes before the changes, as it would overwrite them with the older profile.
  RegisterByProfile(other);
  ::common::Profile& player = *relationships[other.userid()];
  SetFollow<true>(player);
  // The other player now follows one more, unless they already followed the player: 7 becomes 8
  // for a new follower and stays 7 otherwise. So the flag must be read before it is set.
  if (!player.relationship().follower()) player.set_follownum(player.follownum() + 1);
  player.mutable_relationship()->set_follower(true);
  OnRelationshipChanged(player);
}

}  // namespace Qel
