// Where the map shows the players, the chests, the pin and the landmarks.

#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/hud/match/UIBattleMap.h"
#include "battle/hud/match/UIBattleMapIcon.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/RectTransform.h"
#include "online/masterdata/texts/Texts.h"

namespace Qel {

namespace {

template <class Icon>
void HideIcon(const std::map<int32_t, Ref<Icon>>& icons, int32_t objectId) {
  // Hidden icons stay in the map with their event subscriptions and are shown again instead of
  // being rebuilt.
  if (const auto found = icons.find(objectId); found != icons.end()) found->second->object->SetActive(false);
}

// Writes the pose only if it differs, so an icon at rest on a still map is left alone.
void MoveIcon(SceneObject& icon, const Vec3& point, const Quat& rotation) {
  if (point != icon.LocalPosition() || rotation != icon.LocalRotation()) icon.SetLocalPose(point, rotation);
}

// Keeps just the yaw, so a camera looking down does not tilt its marker. A yaw of 90 becomes -90,
// which points right on an unturned map. The map's angle is absent because the result is in the
// map's own frame and turns with it.
Quat TurnOnMap(const Quat& inWorld) { return FromEuler({0, 0, -ToEuler(inWorld).y}); }

}  // namespace

// Cancels the map's turn, so icons and labels stay level on the screen. PlaceIconInDrawArea also
// relies on it as the inverse of the rotation axis.
Quat UIBattleMap::Upright() const { return FromEuler({0, 0, -mapAngle}); }

Ref<SceneObject> UIBattleMap::AddIcon(SceneObject& original) const {
  const Ref<SceneObject> icon = Instantiate(original, original.Parent());
  icon->SetLocalRotation(Upright());
  icon->SetActive(true);
  return icon;
}

// Sets the rotation along with the place, because the map may have turned since the last update
// even if the icon's position is the same.
void UIBattleMap::PlaceIcon(SceneObject& icon, const Vec3& position) const {
  MoveIcon(icon, {Project(position), 0}, Upright());
}

void UIBattleMap::PlaceIconInDrawArea(SceneObject& icon, const Vec3& position) const {
  constexpr float EdgeMargin = 14;  // so that the window does not cut half of the icon off
  if (!IsCentredOnViewer()) return PlaceIcon(icon, position);
  // Half the window less the margin: a window 228 wide gives a reach of 100 to each side of the
  // centre.
  const Vec3 reach(maskMapTransform->Size() / 2.0f - EdgeMargin, 0);
  const Vec3 shift = mapMoveAxis->LocalPosition();
  // Takes the point from the map into the window, first moved and then turned, since only there do
  // the clamp's limits match the visible edges.
  const Vec3 inWindow = mapRotationAxis->LocalRotation() * (Vec3(Project(position), 0) + shift);
  // Each axis is clamped by itself: with a reach of 100, (300, 40) becomes (100, 40), so the icon
  // keeps its height but not its exact bearing. The result then goes back into the map's frame by
  // the opposite steps, and a point already within reach returns to where it was.
  MoveIcon(icon, Upright() * glm::clamp(inWindow, -reach, reach) - shift, Upright());
}

// Labels are neither remembered nor cleared here, so a second call would double them. Their
// positions are in map units already and need no Project.
void UIBattleMap::AddLandmarks() const {
  for (const StageSettings::Landmark& landmark : stage->landmarks) {
    const Ref<SceneObject> label = AddIcon(*textLandmarkDefaultItem->object);
    label->Get<Text>()->SetText(TextOf(TextType::TextStage, KeyHash(landmark.name)));
    RectTransform::Of(*label).SetAnchoredPosition(landmark.position);
  }
}

void UIBattleMap::UpdateViewer(const PlayerShared& viewed) const {
  const Vec3 position(Project(viewed.object->Position()), 0);
  imagePlayerIcon->SetActive(!isBusrunPathVisible);
  imageCameraFrustum->SetActive(!isBusrunPathVisible);
  imagePlayerIcon->SetLocalPose(position, TurnOnMap(viewed.object->Rotation()));
  imageCameraFrustum->SetLocalPose(position, TurnOnMap(battle->cockpit->camera->object->Rotation()));

  imageNavigationPoint->SetActive(pin.has_value());
  buttonNavigationPointClear->object->SetActive(pin.has_value());
  // The pin is read only when there is one, and is not held at the window's edge as a mate's icon
  // is.
  if (pin) imageNavigationPoint->SetLocalPose({Project(*pin), 0}, Upright());
}

void UIBattleMap::UpdatePlayerIcons(const PlayerShared& viewed) {
  for (const Ref<PlayerClient>& player : battle->battleClient->players) {
    if (player->IsEnemy()) continue;
    const int32_t id = player->GetObjectId();
    const PlayerStateId state = player->GetState();
    const bool isMate = player->teamId == viewed.teamId;
    // A solo player gets no friend icons even if others share its team id, and the bus routes
    // replace them during the ride.
    const bool showsFriend = isMate && id != viewed.GetObjectId() && !viewed.isSolo && !isBusrunPathVisible;
    // These states hide rivals only. A dead mate remains, so that its icon can change to the dead
    // look.
    const bool showsRival = !isMate && state != PlayerStateId::Invisible && state != PlayerStateId::Dead;
    // Showing or hiding is decided anew for both kinds on every pass. When the view passes to a
    // player of another team, former mates lose their friend icons and may gain rival ones in the
    // same pass.
    showsFriend ? ShowFriend(*player) : HideIcon(friendIcons, id);
    showsRival ? ShowOtherTeamPlayer(*player) : HideIcon(otherTeamPlayerIcons, id);
  }
}

void UIBattleMap::ShowFriend(PlayerClient& player) {
  Ref<UIBattleMapFriendIcon>& icon = friendIcons[player.GetObjectId()];
  if (!icon) {
    icon = AddIcon(*objectTeamMemberIconDefaultItem)->Get<UIBattleMapFriendIcon>();
    icon->ChangePlayer(player);
  }
  icon->object->SetActive(true);
  // The icon itself is kept upright, so its arrow needs the map's current angle to point the right
  // way; a stale one would be off by however far the map has turned since.
  icon->mapAngle = mapAngle;
  PlaceIconInDrawArea(*icon->object, player.GetOwnerPosition());
}

void UIBattleMap::ShowOtherTeamPlayer(PlayerClient& player) {
  Ref<UIBattleMapOtherTeamPlayerIcon>& icon = otherTeamPlayerIcons[player.GetObjectId()];
  if (!icon) {
    icon = AddIcon(*objectOtherTeamPlayerIconDefaultItem)->Get<UIBattleMapOtherTeamPlayerIcon>();
    icon->Setup(player);
  }
  icon->object->SetActive(true);
  // The icon reads this flag when an attack arrives, so it must be refreshed while the rival is
  // shown, not just when the icon is made.
  icon->attackDetectable = battle->rule->TeamProgress() == TeamSurvivalProgress::PlayingRobberyPhase;
  const OutlineDisplayInfo& seen = battle->cockpit->GetOrAddOutlineDisplayInfo(player.GetObjectId());
  icon->SetIconType({.isDying = player.GetState() == PlayerStateId::Dying,
                     .isTopPlayer = battle->battleClient->topPlayer.Get() == &player,
                     .isMarking = seen.isMarking,
                     .isStealth = seen.isStealth});
  // A rival outside the window is not drawn at its edge, so the map does not tell in which
  // direction it is.
  PlaceIcon(*icon->object, player.GetOwnerPosition());
}

void UIBattleMap::UpdateTreasureChestIcons() {
  for (const Ref<TreasureChestClient>& chest : battle->battleClient->treasureChests) {
    const bool isLocked = chest->object->IsActive() && !chest->IsUnlocked();
    const auto show = [&](Ref<SceneObject>& icon, SceneObject& original, bool isShown) {
      // An icon is made when it is first needed. Until then the reference is empty, and the return
      // below keeps it from being dereferenced.
      if (!icon && isShown) icon = AddIcon(original);
      Show(icon, isShown);
      if (!isShown) return;
      const Vec3 position = chest->GetOwnerPosition();
      chest->isShowIcon ? PlaceIconInDrawArea(*icon, position) : PlaceIcon(*icon, position);
    };
    const int32_t id = chest->GetObjectId();
    if (chest->isShowIcon) {
      // The two bank icons take turns: one for the large map, the other for the rest. Both calls
      // are needed, since the one with a false condition hides the icon of the state just left.
      show(treasureChestIcons[id], *objectBankIconDefaultItem, isLocked && !IsLarge());
      show(busborneBankIcons[id], *objectBankIconBusborneItem, isLocked && IsLarge());
    } else {
      show(treasureChestIcons[id], *objectTreasureChestIconDefaultItem, isLocked);
    }
  }
}

}  // namespace Qel
