/*
 * Checks typed text against the forbidden words, and finds the text for chat phrases, emotes,
 * system lines and hashtags. CheckWord works on a copy without white space and writes it back only
 * if a word was found, so accepted text keeps its spacing. A team chat record is resolved by
 * trying its typed message, then the phrase table, then the system lines.
 */
#include "online/masterdata/catalogs/ChatCatalogs.h"

#include "engine/text/Unicode.h"
#include "online/masterdata/InvalidCharacters.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/common.pb.h"
#include "proto/tables/BattleChat.pb.h"
#include "proto/tables/BattleEmotion.pb.h"
#include "proto/tables/Hashtag.pb.h"
#include "proto/tables/NgWord.pb.h"
#include "proto/tables/SystemChat.pb.h"

namespace Qel {
namespace {

std::string Without(std::string_view text, bool (*unwanted)(char32_t)) {
  // Decoded first, so that the test sees whole characters and not the single bytes of a longer
  // one.
  std::u32string characters = Unicode::Decode(text);
  std::erase_if(characters, unwanted);
  return Unicode::Encode(characters);
}

// Returns whether the word was found.
bool Mask(std::string& text, std::string_view word) {
  bool found = false;
  // The search goes on behind the inserted star, so "abcabc" without "abc" becomes "**": one star
  // for each hit, whatever the word's length.
  for (size_t at = text.find(word); at != std::string::npos; at = text.find(word, at + 1)) {
    text.replace(at, word.size(), "*");
    found = true;
  }
  return found;
}

}  // namespace

auto HashtagCatalog::GetByType(int type) const -> const Item* {
  return FindIf([type](const Item* row) { return row->type() == type; });
}

void HashtagCatalog::OnResetItems() { SortBy(&Item::display); }

bool NgWordCatalog::CheckWord(std::string& text, bool isCheckInvalidChar) const {
  if (isCheckInvalidChar) text = Without(text, IsInvalidCharacter);
  std::string packed = Without(text, IsWhiteSpace);
  if (packed.empty()) {
    text.clear();
    return false;
  }
  bool found = false;
  for (const Item* row : List()) {
    // An empty word would match at every position, and Mask would insert stars without end. The
    // loop doesn't stop at the first hit, since all the words have to be masked: "b a d x" with
    // "bad" and "x" becomes "**".
    if (!row->ngword().empty() && Mask(packed, row->ngword())) found = true;
  }
  if (found) text = std::move(packed);
  return !found;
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

std::string TeamChatExt::Message(const ::common::TeamChat& chat) {
  // Presence decides, not content: a message that is set but empty is returned as it is, and the
  // ids are not tried.
  if (chat.has_message()) return chat.message();
  if (const auto* phrase = BattleChatCatalog::I()->FindById(chat.battlechatid()))
    return BattleChatExt::Message(*phrase);
  const auto* line = SystemChatCatalog::I()->FindById(chat.systemchatid());
  return line ? SystemChatExt::Message(*line) : "";
}

const std::string& HashtagExt::Name(const ::Hashtag::Item& hashtag) {
  return TextOf(TextType::TextSns, hashtag.name());
}

}  // namespace Qel
