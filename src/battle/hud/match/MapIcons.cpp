/*
 * Two kinds of minimap marker that follow a player through callbacks. A hit on a friend starts a
 * timer, which FrameStep shows and runs down; a rival's shot plays a flash, but only while the
 * latest SetMarks allows it.
 */
#include "battle/hud/match/MapIcons.h"

#include "battle/player/roles/PlayerClient.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/graphics/SpriteImage.h"

namespace Qel {

namespace {
const Registered<UIBattleMapFriendIcon> friendIconClass;
const Registered<UIBattleMapOtherTeamPlayerIcon> otherTeamIconClass;
}  // namespace

void UIBattleMapFriendIcon::Fields(FieldVisitor& f) {
  f("rootAlive", rootAlive);
  f("rootDead", rootDead);
  f("imageFace", imageFace.image);
  f("rootDirection", rootDirection);
  f("rootDamage", rootDamage);
  f("damageDuration", damageDuration);
}

void UIBattleMapFriendIcon::Setup(PlayerClient& player) {
  target = &player;
  // A further hit starts the full time again instead of adding to it.
  player.onDamage.Add(this, [this](PlayerShared&, const AttackParam&) { damageTimer = damageDuration; });
  if (const auto* gang = player.userData.characterCustomData->Record()) imageFace.Load(gang->MapIconPath());
}

void UIBattleMapFriendIcon::SetDirection(float angle) const {
  rootDirection->SetLocalRotation(FromEuler({0, 0, angle}));
}

void UIBattleMapFriendIcon::FrameStep() {
  if (!target) return;
  rootAlive->SetActive(!target->IsKnockOut());
  rootDead->SetActive(target->IsKnockOut());
  // The timer is read before it is lowered, so a hit shows for a frame even if the duration is
  // shorter than one.
  rootDamage->SetActive(damageTimer > 0);
  damageTimer = std::max(0.0f, damageTimer - Time::Delta());
}

void UIBattleMapOtherTeamPlayerIcon::Fields(FieldVisitor& f) {
  f("attackFlash", attackFlash);
  f("rootDyingIcon", rootDyingIcon);
  f("rootTopPlayerIcon", rootTopPlayerIcon);
  f("rootMarkingIcon", rootMarkingIcon);
}

void UIBattleMapOtherTeamPlayerIcon::Setup(PlayerClient& player) {
  player.onAttack.Add(this, [this] {
    if (!isAttackDetectable) return;
    attackFlash->object->SetActive(true);
    attackFlash->Play();
  });
}

void UIBattleMapOtherTeamPlayerIcon::SetMarks(const Marks& marks) {
  isAttackDetectable = marks.isAttackDetectable;
  // This also cuts off a flash that is still playing.
  if (!isAttackDetectable) attackFlash->object->SetActive(false);
  // At most one of the three shows: dying goes before top player, and top player before marking.
  rootDyingIcon->SetActive(marks.isDying);
  rootTopPlayerIcon->SetActive(marks.isTopPlayer && !marks.isDying);
  rootMarkingIcon->SetActive(marks.isMarking && !marks.isDying && !marks.isTopPlayer);
}

}  // namespace Qel
