#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/object/Event.h"
#include "engine/object/Service.h"
#include "engine/task/Task.h"
#include "proto/Forward.h"

namespace Qel {

// Another player's profile, with how the player relates to them. All rows and cards that show someone share one record.
using Relationship = std::shared_ptr<const ::common::Profile>;

// What the client knows of other players, for the whole run. Whoever gets a profile from the server registers it here
// and shows the record that this returns, so a follow shows in every list and on every card at once.
class RelationshipService final : public Service<RelationshipService> {
 public:
  // Which part of a list of players to ask for, and in which order.
  struct Query {
    int offset = 0;
    int limit = 0;
    ::enm::PlayerSort sort{};
    bool desc = false;
  };
  struct Page {
    std::vector<Relationship> players;
    int totalCount = 0;  // of the whole list
  };

  // These throw OpenViewCancelledException if the call has failed, of which the player has been told.
  static Task<Page> Follows(Query query);
  static Task<Page> Followers(Query query);
  static Task<Page> SearchPlayer(std::string playerName, Query query);

  Relationship RegisterByProfile(const ::common::Profile& profile);
  // Null if nobody has registered them.
  Relationship Find(int64_t userId) const;

  // The record changes once the server has confirmed it. They do nothing for a player who isn't registered.
  Task<> FollowUser(int64_t userId);
  Task<> UnfollowUser(int64_t userId);     // nor for a favourite
  Task<> AddFavoriteUser(int64_t userId);  // nor for one whom the player doesn't follow
  Task<> RemoveFavoriteUser(int64_t userId);
  // The server has let the player and `other`, whose profile is from before, follow each other.
  void OnFollowExchange(const ::common::Profile& other);

  Event<const ::common::Profile&> OnRelationshipChanged;

 private:
  std::map<int64_t, std::shared_ptr<::common::Profile>> relationships;
};

}  // namespace Qel
