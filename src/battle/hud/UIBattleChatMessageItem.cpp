/*
 * Fills in one chat row and runs down its time on screen. Setup writes the sender, text, colour
 * and face, and starts the countdown that FrameStep takes to zero, where the row's scene object
 * goes too.
 */
#include "battle/hud/UIBattleChatMessageItem.h"

#include "battle/cockpit/Cockpit.h"
#include "battle/player/PlayerShared.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/Texts.h"

namespace Qel {

namespace {
const Registered<UIBattleChatMessageItem> registered;
}

void UIBattleChatMessageItem::Fields(FieldVisitor& f) {
  f("imageFaceIcon", imageFaceIcon.image);
  f("textPlayerName", textPlayerName);
  f("textMessage", textMessage);
  f("imageMessageBalloon", imageMessageBalloon);
  f("colorMyMessage", colorMyMessage);
  f("colorOtherPlayerMessage", colorOtherPlayerMessage);
  f("duration", duration);
}

void UIBattleChatMessageItem::Setup(const StateBattle& battle, const StateBattle::MessageLog& entry,
                                    Ref<PlayerShared> sender) {
  lifeTime = duration;
  textPlayerName->SetText(sender ? sender->userData.name : TextOf(TextUIBattle::CHAT_NOTICE));
  textMessage->SetText(entry.message);
  // Ids are compared only when there is a sender, so a notice takes the other players' colour.
  const bool isMine = sender && sender->GetObjectId() == ObjectIdOf(battle.cockpit->targetPlayer);
  imageMessageBalloon->SetColor(isMine ? colorMyMessage : colorOtherPlayerMessage);
  imageFaceIcon.Load(sender ? sender->userData.characterCustomData->FaceIconImagePath() : "");
}

void UIBattleChatMessageItem::FrameStep() {
  // Counts only while above 0, so a row not yet set up, or one with a duration of 0, stays.
  if (lifeTime > 0 && (lifeTime -= Time::Delta()) <= 0) Destroy(object);
}

}  // namespace Qel
