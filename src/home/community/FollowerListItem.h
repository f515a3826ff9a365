#pragma once

#include "engine/task/Task.h"
#include "home/community/RelationshipService.h"
#include "ui/framework/lists/RowList.h"

namespace Qel {

class Button;
class PlayerCard;
class Text;

// A player, with the buttons that follow them and make them a favourite: a row of a list, the head of their page, or
// the upper part of their profile card. It shows each change of the relationship, wherever that was made.
class FollowerListItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(const Relationship& newPlayer);

 private:
  void OnCreate() override;
  void UpdateRelationship() const;
  // Locks the screen until the server has answered.
  void Send(Task<> (RelationshipService::*change)(int64_t userId)) const;
  Task<> LockFavoriteButtons();

  Ref<PlayerCard> card;
  Ref<Text> lastLoginText;
  Ref<Text> followCountText;
  Ref<Text> followerCountText;
  Ref<SceneObject> mutualFollowIcon;
  Ref<Button> gangIconButton;         // opens the profile card; may be missing
  Ref<Button> favoriteIconButton;     // shown for a favourite; ends that
  Ref<Button> unfavoriteIconButton;   // shown otherwise
  Ref<Button> followingIconButton;    // shown while the player follows them; ends that
  Ref<Button> unfollowingIconButton;  // shown otherwise
  // With it, the player's own buttons stay in sight below it, but can't be used. Without it, they are hidden.
  Ref<SceneObject> followDisabledImage;

  Relationship player;
  bool areFavoritesLocked = false;
};

class FollowerListView final : public RowList<Relationship, FollowerListItem> {};

}  // namespace Qel
