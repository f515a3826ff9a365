/*
 * Finds a hashtag by its type, and turns the text keys in chat rows into texts through TextOf.
 * Hashtag names are looked up in TextSns, the other three in TextChat. A key without a text gives
 * the empty string that TextOf returns, so callers needn't check for null.
 */
#include "masterdata/catalogs/ChatCatalogs.h"

#include "masterdata/texts/Texts.h"
#include "proto/tables/BattleChat.pb.h"
#include "proto/tables/BattleEmotion.pb.h"
#include "proto/tables/Hashtag.pb.h"
#include "proto/tables/NgWord.pb.h"
#include "proto/tables/SystemChat.pb.h"

namespace Qel {

auto HashtagCatalog::GetByType(int type) const -> const Item* {
  return FindIf([type](const Item* row) { return row->type() == type; });
}

const std::string& BattleChatExt::Message(const ::BattleChat::Item& phrase) {
  return TextOf(TextType::TextChat, phrase.message());
}

const std::string& BattleEmotionExt::Name(const ::BattleEmotion::Item& emote) {
  return TextOf(TextType::TextChat, emote.name());
}

const std::string& SystemChatExt::Message(const ::SystemChat::Item& line) {
  return TextOf(TextType::TextChat, line.message());
}

const std::string& HashtagExt::Name(const ::Hashtag::Item& hashtag) {
  return TextOf(TextType::TextSns, hashtag.name());
}

}  // namespace Qel
