/*
 * Shows a player in a list, with buttons to follow and to mark as a favourite. A press sends the
 * change to RelationshipService and doesn't touch the row's data. The row redraws itself when the
 * service reports a change to the very profile that it holds, so Show and later changes share
 * UpdateRelationship.
 */
#include "home/community/FollowerListItem.h"

#include "engine/fields/Fields.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/community/GangProfile.h"
#include "online/net/ServerDateTime.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/PlayerCard.h"

namespace Qel {
namespace {

const Registered<FollowerListItem, FollowerListView> registered;

constexpr float FavoriteLockSeconds = 1;  // so that a double tap doesn't take its own change back

}  // namespace

void FollowerListItem::Fields(FieldVisitor& f) {
  f("card", card);
  f("lastLoginText", lastLoginText);
  f("followCountText", followCountText);
  f("followerCountText", followerCountText);
  f("mutualFollowIcon", mutualFollowIcon);
  f("gangIconButton", gangIconButton);
  f("favoriteIconButton", favoriteIconButton);
  f("unfavoriteIconButton", unfavoriteIconButton);
  f("followingIconButton", followingIconButton);
  f("unfollowingIconButton", unfollowingIconButton);
  f("followDisabledImage", followDisabledImage);
}

void FollowerListItem::OnCreate() {
  RelationshipService::I()->OnRelationshipChanged.Add(this, [this](const ::common::Profile& changed) {
    // Compares addresses, not ids: it works as long as the service changes the profile in place
    // and hands out that same object. Before the first Show the pointer is null and matches
    // nothing.
    if (player.get() == &changed) UpdateRelationship();
  });
  // The buttons are named after the state that they show, so a press does the opposite: the one
  // for "following" unfollows.
  unfollowingIconButton->onClick.Add(this, [this] { Send(&RelationshipService::FollowUser); });
  followingIconButton->onClick.Add(this, [this] { Send(&RelationshipService::UnfollowUser); });
  unfavoriteIconButton->onClick.Add(this, [this] {
    Send(&RelationshipService::AddFavoriteUser);
    // Locks at once, without waiting for the answer, as the second tap of a double tap may come
    // sooner.
    LockFavoriteButtons().EndWith(this).Ignore();
  });
  favoriteIconButton->onClick.Add(this, [this] {
    Send(&RelationshipService::RemoveFavoriteUser);
    LockFavoriteButtons().EndWith(this).Ignore();
  });
  // Some layouts have no such button. This has to stay at the end: whatever is added below it is
  // skipped for them.
  if (!gangIconButton) return;
  gangIconButton->onClick.Add(this, [this] {
    BaseView& view = *object->GetInParents<BaseView>();
    WhileBusy(view, GangProfilePresenter::ShowProfile(player->userid(), view.owner));
  });
}

void FollowerListItem::Show(const Relationship& newPlayer) {
  player = newPlayer;
  card->Show(*player);
  lastLoginText->SetText(ServerDateTime::FromUnixTimeToDateString(player->lastactivedate()));
  UpdateRelationship();
}

void FollowerListItem::UpdateRelationship() const {
  const ::common::Relationship& relationship = player->relationship();
  followCountText->SetText(std::to_string(player->follownum()));
  followerCountText->SetText(std::to_string(player->followernum()));
  mutualFollowIcon->SetActive(relationship.follow() && relationship.follower());

  const bool isOwn = UserManager::I()->IsMySelf(player->userid());
  if (followDisabledImage) followDisabledImage->SetActive(isOwn);
  const auto show = [&](const Ref<Button>& button, bool isTurn, bool isAllowed) {
    // The first condition picks one button of a pair. For the player's own entry, a layout with
    // followDisabledImage keeps that button visible but off, and one without the image hides it.
    button->object->SetActive(isTurn && (!isOwn || followDisabledImage));
    button->SetInteractable(isAllowed && !isOwn);
  };
  // A favourite has to be followed.
  show(followingIconButton, relationship.follow(), !relationship.favorite());
  show(unfollowingIconButton, !relationship.follow(), true);
  show(favoriteIconButton, relationship.favorite(), !areFavoritesLocked);
  show(unfavoriteIconButton, !relationship.favorite(), relationship.follow() && !areFavoritesLocked);
}

void FollowerListItem::Send(Task<> (RelationshipService::*change)(int64_t userId)) const {
  // The member pointer lets the four buttons share this path; they differ just in the method that
  // they pass.
  WhileBusy(*this, UserData::I()->Keep((*RelationshipService::I().*change)(player->userid())));
}

// The lock belongs to the row, not to the player: if Show brings somebody else within that second,
// their favourite buttons stay off until it is over.
Task<> FollowerListItem::LockFavoriteButtons() {
  areFavoritesLocked = true;
  UpdateRelationship();
  co_await NextTime(FavoriteLockSeconds);
  areFavoritesLocked = false;
  // Works the buttons out anew and doesn't restore the former state, since the relationship may
  // have changed during the wait.
  UpdateRelationship();
}

}  // namespace Qel
