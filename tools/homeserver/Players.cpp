/*
 * Keeps who follows whom in the `follows` table, one row for a pair, and turns lists of user ids
 * into what a viewer sees. Follow adds a row, and FollowedBy and FollowersOf read the table in its
 * two directions. Sorting and profile writing build on these two. The relationship and the counts
 * in a profile are worked out anew when it is written, so the stored user record needn't be kept
 * in step with the table.
 */
#include "tools/homeserver/Players.h"

#include <set>

#include "proto/home.pb.h"
#include "tools/homeserver/Domain.h"

namespace Qel::Serving {
namespace {

void GetFollowId(Call& call, const ::Home::GetFollowId::Req&, ::Home::GetFollowId::Res& answer) {
  for (const int64_t userId : FollowedBy(call.store, call.session.userId)) answer.add_userid(userId);
}

const Domain players([](Handlers& handlers) { handlers.Add(Access::Player, GetFollowId); });

}  // namespace

bool IsPlayer(Store& store, int64_t userId) {
  // The date is 0 in a record where nothing has set it.
  return store.Load<::common::User>(userId).profile().lastactivedate() != 0;
}

bool Follow(Store& store, int64_t follower, int64_t followed) {
  if (follower == followed || !IsPlayer(store, followed)) return false;
  // RETURNING gives a row only for an insert that took place, so an ignored one leaves the result
  // empty and yields false.
  return !store.Tables()
              .Run("INSERT OR IGNORE INTO follows (follower, followed) VALUES (?, ?) RETURNING 1", {follower, followed})
              .empty();
}

std::vector<int64_t> FollowedBy(Store& store, int64_t userId) {
  return store.Tables().Numbers("SELECT followed FROM follows WHERE follower = ? ORDER BY rowid", {userId});
}

std::vector<int64_t> FollowersOf(Store& store, int64_t userId) {
  return store.Tables().Numbers("SELECT follower FROM follows WHERE followed = ? ORDER BY rowid", {userId});
}

void WriteProfile(Context& context, int64_t viewer, int64_t userId, ::common::Profile& profile) {
  Store& store = context.store;
  const auto user = store.Load<::common::User>(userId);
  profile = user.profile();
  // A membership that ends at this very second is over already.
  profile.set_isvip(user.vip().enddate() > context.site.clock.UnixTime());
  profile.set_follownum(static_cast<int>(FollowedBy(store, userId).size()));
  profile.set_followernum(static_cast<int>(FollowersOf(store, userId).size()));

  auto& relationship = *profile.mutable_relationship();
  // Run both ways: viewer to user for follow and favourite, user to viewer for follower.
  const char* query = "SELECT favourite FROM follows WHERE follower = ? AND followed = ?";
  const auto follow = store.Tables().Run(query, {viewer, userId});
  relationship.set_follow(!follow.empty());
  relationship.set_favorite(!follow.empty() && follow[0].Number(0) != 0);
  relationship.set_follower(!store.Tables().Run(query, {userId, viewer}).empty());
}

std::vector<int64_t> SortPlayers(Store& store, int64_t viewer, std::vector<int64_t> userIds, ::enm::PlayerSort sort,
                                 bool descending) {
  const std::vector<int64_t> followed = FollowedBy(store, viewer);
  const std::vector<int64_t> followers = FollowersOf(store, viewer);
  const std::set<int64_t> followedSet(followed.begin(), followed.end());
  const std::set<int64_t> followerSet(followers.begin(), followers.end());

  // Only the field that the sort asks for is filled. The other stays equal in all keys, so the
  // comparison passes over it and ends at the user id.
  struct Key {
    int64_t number = 0;
    std::string name;
    int64_t userId = 0;  // keeps the pages of a list apart

    auto operator<=>(const Key&) const = default;
  };
  std::vector<Key> keys;
  for (const int64_t userId : userIds) {
    const auto user = store.Load<::common::User>(userId);
    Key& key = keys.emplace_back(Key{.userId = userId});
    switch (sort) {
      case ::enm::PLAYER_SORT_BATTLE_RANK: key.number = user.battlerank().point(); break;
      case ::enm::PLAYER_SORT_PLAYER_NAME: key.name = user.profile().name(); break;
      case ::enm::PLAYER_SORT_FOLLOW_EXCHANGE:
        // True counts as 1, so mutual follows come last, or first if descending.
        key.number = followedSet.contains(userId) && followerSet.contains(userId);
        break;
      default: key.number = user.profile().lastactivedate();
    }
  }
  std::ranges::sort(keys);
  // Ties turn round as well: users 1, 2 and 3 with the numbers 5, 5 and 7 become 3, 2, 1.
  if (descending) std::ranges::reverse(keys);
  std::ranges::transform(keys, userIds.begin(), &Key::userId);
  return userIds;
}

}  // namespace Qel::Serving
