/*
 * Keeps one card in step with the player bound to it. ChangePlayer moves the damage listener from
 * the old player to the new one and resets the face and balloon; UpdateMethod then copies life and
 * state at each call and looks for a new message.
 */
#include "battle/hud/side/UIBattleHUDFriendIcon.h"

#include <ranges>

#include "battle/cockpit/Cockpit.h"
#include "battle/player/PlayerShared.h"
#include "battle/session/StateBattle.h"
#include "core/game/CharacterRecord.h"
#include "engine/fields/Fields.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {
namespace {

const Registered<UIBattleHUDFriendIcon> registered;

}  // namespace

void UIBattleHUDFriendIcon::Fields(FieldVisitor& f) {
  f("imageFaceIcon", faceIcon.image);
  f("imageHpGauge", imageHpGauge);
  f("imageDamageGauge", imageDamageGauge);
  f("animDamage", animDamage);
  f("rootDying", rootDying);
  f("imageDead", imageDead);
  f("rootBalloon", rootBalloon);
  f("textBalloon", textBalloon);
}

void UIBattleHUDFriendIcon::ChangePlayer(Ref<PlayerShared> player) {
  // Binding the same player again must not add the listener twice or wipe the balloon.
  if (target == player) return;
  if (target) target->onDamageFromEnemy.Remove(this);
  target = player;
  faceIcon.Clear();
  rootBalloon->SetActive(false);
  if (!player) return;

  // Messages logged up to now count as seen, so a fresh card does not open with an old phrase.
  lastMessageLogTime = player->battle->Time();
  player->onDamageFromEnemy.Add(this, [this](PlayerShared&, const AttackParam* attack) {
    if (attack) animDamage->Play();
  });
  const auto& gang = player->userData.characterCustomData;
  if (gang) faceIcon.Load(gang->FaceIconImagePath());
}

void UIBattleHUDFriendIcon::UpdateMethod(const Cockpit& viewer) {
  if (!target) return;
  ShowState();
  ShowChat(viewer);
}

void UIBattleHUDFriendIcon::ShowState() const {
  imageHpGauge->SetFillAmount(target->GetOwnerHPRate());
  imageDamageGauge->SetFillAmount(1 - target->GetOwnerHPRate());
  imageDamageGauge->object->SetActive(!target->IsKnockOut());
  rootDying->SetActive(target->GetState() == PlayerStateId::Dying);
  imageDead->SetActive(target->GetState() == PlayerStateId::Dead);
}

void UIBattleHUDFriendIcon::ShowChat(const Cockpit& viewer) {
  // Goes from the newest entry back and stops at the first one already seen, which relies on the
  // log being in time order. If the last seen time is 10 and the player spoke at 12 and 14, only
  // the phrase of 14 is shown.
  for (const StateBattle::MessageLog& entry : std::views::reverse(viewer.battle->messageLogs)) {
    if (entry.time <= lastMessageLogTime) return;
    if (entry.objectId != target->GetObjectId()) continue;
    lastMessageLogTime = entry.time;
    textBalloon->SetText(entry.message);
    Restart(*rootBalloon);
    return;
  }
}

}  // namespace Qel
