#pragma once

#include <string>

#include "online/masterdata/Catalog.h"
#include "proto/Forward.h"

// What players say to each other: fixed phrases, emotes, hashtags, and the words that they may not type.
namespace Qel {

// The hashtags of the timeline, sorted in display order.
class HashtagCatalog final : public Service<HashtagCatalog, SortedCatalog<::Hashtag::Store>> {
 public:
  // The first of that type, or null.
  const Item* GetByType(int type) const;

 private:
  void OnResetItems() override;
};

// The forbidden words.
class NgWordCatalog final : public Service<NgWordCatalog, Catalog<::NgWord::Store>> {
 public:
  // Whether `text` may be used: it is not blank, and holds no forbidden word, not even one spread out by spaces.
  // If not, it loses its spaces, and each such word becomes "*". `isCheckInvalidChar` first removes the invisible
  // letters from it, whatever the result.
  bool CheckWord(std::string& text, bool isCheckInvalidChar) const;
};

using BattleChatCatalog = PlainCatalog<::BattleChat::Store>;
using BattleEmotionCatalog = PlainCatalog<::BattleEmotion::Store>;  // an emote's id is its `type`
using GreetingChatCatalog = PlainCatalog<::GreetingChat::Store>;
using SystemChatCatalog = PlainCatalog<::SystemChat::Store>;

namespace BattleChatExt {
const std::string& Message(const ::BattleChat::Item& phrase);
}

namespace BattleEmotionExt {
const std::string& Name(const ::BattleEmotion::Item& emote);
}

namespace SystemChatExt {
const std::string& Message(const ::SystemChat::Item& line);
}

namespace TeamChatExt {
// What a member has said, typed or chosen. Empty for emotes and reactions, and for what these tables lack.
std::string Message(const ::common::TeamChat& chat);
}  // namespace TeamChatExt

namespace HashtagExt {
const std::string& Name(const ::Hashtag::Item& hashtag);
}

}  // namespace Qel
