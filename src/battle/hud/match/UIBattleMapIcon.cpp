/*
 * Turns what happens to players and drones into the looks of their minimap markers. A team mate's
 * marker reads its target's state every frame, while a damage event starts a timer which that same
 * frame step shows and runs down. A rival's marker is told its marks by the map through
 * SetIconType and flashes on the target's attack event. The enemy marker has the flash alone.
 */
#include "battle/hud/match/UIBattleMapIcon.h"

#include "battle/drones/DroneShared.h"
#include "battle/player/PlayerShared.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "ui/framework/widgets/VoiceIconControl.h"

namespace Qel {

namespace {

const Registered<UIBattleMapFriendIcon, UIBattleMapOtherTeamPlayerIcon, UIBattleMapEnemyIcon> registered;

}  // namespace

void UIBattleMapFriendIcon::Fields(FieldVisitor& f) {
  f("imageIcon", imageIcon);
  f("rootFace", rootFace);
  f("imageFace", imageFace.image);
  f("rootDirection", rootDirection);
  f("rootDying", rootDying);
  f("rootDamage", rootDamage);
  f("damageDuration", damageDuration);
  f("voiceIconControl", voiceIconControl);
}

// Leaves the former player's damage event before joining the new one, so a reused marker does not
// react to two players. Passing the same player again still leaves one handler.
void UIBattleMapFriendIcon::ChangePlayer(PlayerShared& player) {
  if (target) target->onDamage.Remove(this);
  target = &player;
  player.onDamage.Add(this, &UIBattleMapFriendIcon::OnDamage);
  imageFace.Load(player.userData.characterCustomData->FaceIconImagePath());
  voiceIconControl->Initialize(player.userData.userId);
}

void UIBattleMapFriendIcon::FrameStep() {
  if (target) {
    const PlayerStateId state = target->GetState();
    imageIcon->SetActive(state == PlayerStateId::Dead);
    rootFace->SetActive(state != PlayerStateId::Dead);
    rootDying->SetActive(state == PlayerStateId::Dying);
    // Dying takes precedence over a recent hit, so the two signs never show together.
    rootDamage->SetActive(state != PlayerStateId::Dying && damageTimer > 0);
    // Yaw grows clockwise and the map's angle counterclockwise, hence the subtraction. With the
    // map turned by 30 and a yaw of 90 the arrow stands at -60.
    rootDirection->SetLocalRotation(FromEuler({0, 0, mapAngle - ToEuler(target->GetOwnerRotation()).y}));
  }
  // A new hit sets the timer back to damageDuration instead of adding to it, and the floor of zero
  // keeps it from running negative between hits.
  damageTimer = std::max(0.0f, damageTimer - Time::Delta());
}

void UIBattleMapOtherTeamPlayerIcon::Fields(FieldVisitor& f) {
  f("rootAttackIcon", rootAttackIcon);
  f("imageAttackIcon", imageAttackIcon);
  f("rootDyingIcon", rootDyingIcon);
  f("rootTopPlayerIcon", rootTopPlayerIcon);
  f("rootMarkingIcon", rootMarkingIcon);
}

// Call this once for each marker: it keeps no reference to the player from which it could
// unsubscribe later.
void UIBattleMapOtherTeamPlayerIcon::Setup(PlayerShared& target) {
  target.onAttack.Add(this, &UIBattleMapOtherTeamPlayerIcon::OnAttack);
}

void UIBattleMapOtherTeamPlayerIcon::OnAttack() const {
  if (attackDetectable) Restart(*rootAttackIcon);
}

// The three marks exclude each other, with dying before top player before marking. A marked top
// player who is dying shows the dying icon alone. Stealth is independent of them and hides just
// the attack image.
void UIBattleMapOtherTeamPlayerIcon::SetIconType(const IconType& type) const {
  rootDyingIcon->SetActive(type.isDying);
  rootTopPlayerIcon->SetActive(type.isTopPlayer && !type.isDying);
  rootMarkingIcon->SetActive(type.isMarking && !type.isDying && !type.isTopPlayer);
  imageAttackIcon->SetActive(!type.isStealth);
}

void UIBattleMapEnemyIcon::Fields(FieldVisitor& f) { f("rootAttackIcon", rootAttackIcon); }

void UIBattleMapEnemyIcon::Setup(PlayerShared& target) { target.onAttack.Add(this, &UIBattleMapEnemyIcon::OnAttack); }

void UIBattleMapEnemyIcon::Setup(DroneShared& targetDrone) {
  targetDrone.onAttack.Add(this, &UIBattleMapEnemyIcon::OnAttack);
}

void UIBattleMapEnemyIcon::OnAttack() const { Restart(*rootAttackIcon); }

}  // namespace Qel
