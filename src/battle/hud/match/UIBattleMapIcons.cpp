// What the map shows of the players, the chests and the landmarks.

#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/hud/match/MapIcons.h"
#include "battle/hud/match/UIBattleMap.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "core/helpers/Vectors.h"
#include "engine/scene/Template.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/RectTransform.h"
#include "online/masterdata/texts/Texts.h"

namespace Qel {

namespace {

template <class Icon>
void HideIcon(const std::map<int32_t, Ref<Icon>>& icons, int32_t objectId) {
  // A player who was never shown has no entry, and looking it up with find avoids creating an
  // empty one.
  if (const auto found = icons.find(objectId); found != icons.end()) found->second->object->SetActive(false);
}

}  // namespace

Vec2 UIBattleMap::Project(const Vec3& position) const {
  // Shifts the stage's x and z by the offset, then scales them to the picture. With a picture of
  // 1000 units, a stage size of 500 and an offset of (10, 0), the position (100, 50) lands on
  // (220, 100).
  return (ToVector2XZ(position) + stage->mapCenterPositionOffset) * (pictureSize / stage->size);
}

// PlaceIcon uses this as the inverse of the rotation axis's turn, so the two must stay opposite.
Quat UIBattleMap::Upright() const { return FromEuler({0, 0, -stage->mapNorthDirection}); }

Ref<SceneObject> UIBattleMap::AddIcon(SceneObject& original) const {
  const Ref<SceneObject> icon = Instantiate(original, original.Parent());
  icon->SetLocalRotation(Upright());
  icon->SetActive(true);
  return icon;
}

// A pinned icon is held inside the small window while the map is zoomed; otherwise it lies at its
// true place, even outside the window.
void UIBattleMap::PlaceIcon(SceneObject& icon, const Vec3& position, bool isPinned) const {
  constexpr float EdgeMargin = 20;
  Vec3 point(Project(position), 0);
  if (isPinned && isZoom) {
    const Vec3 reach(mapRootSmall->Size() / 2.0f - EdgeMargin, 0);
    // The move comes before the turn, as the move axis lies within the rotation axis. The clamp
    // has to happen here, where the window's edges are straight.
    const Vec3 inWindow = mapRotationAxis->LocalRotation() * (point + mapMoveAxis->LocalPosition());
    // Undoes the turn and then the move, in reverse order. In a window 200 wide the reach is 80,
    // so an x of 130 becomes 80, while one of 50 comes back unchanged.
    point = Upright() * glm::clamp(inWindow, -reach, reach) - mapMoveAxis->LocalPosition();
  }
  if (point != icon.LocalPosition()) icon.SetLocalPosition(point);
}

// Adds a new set of labels at each call, so it must run once per stage. Landmark positions are
// already in map units and bypass Project.
void UIBattleMap::AddLandmarks() const {
  for (const StageSettings::Landmark& landmark : stage->landmarks) {
    const Ref<SceneObject> label = AddIcon(*landmarkTemplate->object);
    label->Get<Text>()->SetText(TextOf(TextType::TextStage, KeyHash(landmark.name)));
    RectTransform::Of(*label).SetAnchoredPosition(landmark.position);
  }
}

void UIBattleMap::ShowPlayers(const PlayerShared& viewed) {
  for (const Ref<PlayerClient>& player : battle->battleClient->players) {
    if (!player || player->IsEnemy()) continue;
    const int32_t id = player->GetObjectId();
    // Leaves out the viewed player and anyone invisible, whichever team they belong to.
    const bool isOther = id != viewed.GetObjectId() && !player->flag.isInvisible.Value();
    const bool isMate = player->teamId == viewed.teamId;
    // Either branch runs for each player, so an icon also disappears when the viewed player, and
    // with it the team, changes. A dead mate keeps its icon, unlike a dead rival.
    isOther&& isMate && !IsLarge() ? ShowFriend(*player) : HideIcon(friendIcons, id);
    isOther && !isMate && player->GetState() != PlayerStateId::Dead ? ShowRival(*player) : HideIcon(rivalIcons, id);
  }
}

void UIBattleMap::ShowFriend(PlayerClient& player) {
  Ref<UIBattleMapFriendIcon>& icon = friendIcons[player.GetObjectId()];
  // The icon is made at the first sight of this id and reused later, so Setup runs once for it.
  if (!icon) (icon = AddIcon(*friendIconTemplate)->Get<UIBattleMapFriendIcon>())->Setup(player);
  icon->object->SetActive(true);
  icon->SetDirection(stage->mapNorthDirection - ToEuler(player.GetOwnerRotation()).y);
  PlaceIcon(*icon->object, player.GetOwnerPosition(), true);
}

void UIBattleMap::ShowRival(PlayerClient& player) {
  Ref<UIBattleMapOtherTeamPlayerIcon>& icon = rivalIcons[player.GetObjectId()];
  if (!icon) (icon = AddIcon(*rivalIconTemplate)->Get<UIBattleMapOtherTeamPlayerIcon>())->Setup(player);
  icon->object->SetActive(true);
  const OutlineDisplayInfo& seen = battle->cockpit->GetOrAddOutlineDisplayInfo(player.GetObjectId());
  const bool isRobbery = battle->rule->TeamProgress() == TeamSurvivalProgress::PlayingRobberyPhase;
  icon->SetMarks({.isDying = player.GetState() == PlayerStateId::Dying,
                  .isTopPlayer = battle->battleClient->topPlayer.Get() == &player,
                  .isMarking = seen.isMarking,
                  .isAttackDetectable = isRobbery && !seen.isStealth});
  PlaceIcon(*icon->object, player.GetOwnerPosition(), false);
}

void UIBattleMap::ShowChests() {
  for (const Ref<TreasureChestClient>& chest : battle->battleClient->treasureChests) {
    if (!chest) continue;
    Ref<SceneObject>& icon = chestIcons[chest->GetObjectId()];
    // The template is chosen once, when the icon is made; a later change of isShowIcon would
    // affect the pinning below but not the look.
    if (!icon) icon = AddIcon(chest->isShowIcon ? *bankIconTemplate : *chestIconTemplate);
    icon->SetActive(chest->object->IsActive() && !chest->IsUnlocked());
    PlaceIcon(*icon, chest->GetOwnerPosition(), chest->isShowIcon);
  }
}

}  // namespace Qel
