// Sending and receiving phrases, and when the chat is shown.

#include "battle/client/BattleClient.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/hud/UIBattleChat.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/protocol/records/Chat.h"
#include "battle/session/StateBattle.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "proto/tables/BattleChat.pb.h"

namespace Qel {

Task<> CockpitBattle::SetupChat() {
  // Leaves uiBattleChat null, which ShowChatOfState has to check for.
  if (battle->regulation.rule == Battle::Rule::Tutorial) co_return;
  uiBattleChat = co_await RegisterView<UIBattleChat>("UI/Battle/UIBattleChat");
  uiBattleChat->Setup(battle, battle->battleUserData.greetingChat, battle->battleUserData.emotion);
  uiBattleChat->onClickChatButton.Add(this, &CockpitBattle::OnClickChatButton);
  uiBattleChat->onClickEmotionButton.Add(this, &CockpitBattle::OnClickEmotionButton);
}

// The two reasons use separate flags, so that clearing one, such as the end of an emotion, doesn't
// lift the other.
void CockpitBattle::ShowChatOfState(PlayerStateId state) const {
  if (!uiBattleChat) return;
  uiBattleChat->SetEnable(state != PlayerStateId::Invisible && state != PlayerStateId::Dead,
                          UI::DisableFlag::PlayerState);
  uiBattleChat->SetEnable(state != PlayerStateId::Emotion, UI::DisableFlag::Emotion);
}

void CockpitBattle::SetOverlaysVisible(bool visible) {
  Cockpit::SetOverlaysVisible(visible);
  Show(visible, UI::DisableFlag::Cockpit, uiBattleChat);
}

void CockpitBattle::OnClickChatButton(int32_t chatId) {
  // Only sends the request. The log entry is made in OnChat, when a phrase comes in.
  battle->battleClient->Link().Send(Packet::ChatRequest{LocalPlayerId(), chatId});
}

void CockpitBattle::OnClickEmotionButton(int32_t emotionId) {
  // An emotion is handed over with the player's temporary keys, unlike a phrase, which has a
  // packet of its own.
  if (targetPlayer) targetPlayer->localTempKey.Emotion(emotionId);
}

void CockpitBattle::OnChat(int32_t senderId, int32_t chatId) {
  const auto sender = battle->battleClient->GetPlayer(senderId);
  const ::BattleChat::Item* phrase = BattleChatCatalog::I()->FindById(chatId);
  // A sender or phrase that can't be found is dropped without a log entry, since the entry needs
  // the user id of the one and the text of the other.
  if (!sender || !phrase) return;
  battle->messageLogs.push_back({.type = StateBattle::MessageLog::Type::ChatGreeting,
                                 .objectId = senderId,
                                 .userId = sender->userData.userId,
                                 .message = BattleChatExt::Message(*phrase),
                                 .time = battle->Time()});
}

}  // namespace Qel
