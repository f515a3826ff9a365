#pragma once

#include <string>

#include "masterdata/Catalog.h"

// What players say to each other: fixed phrases, emotes, hashtags, and the words that they may not type.
namespace Qel {

// The hashtags of the timeline.
class HashtagCatalog final : public Service<HashtagCatalog, Catalog<::Hashtag::Store>> {
 public:
  // The first of that type, or null.
  const Item* GetByType(int type) const;
};

using NgWordCatalog = PlainCatalog<::NgWord::Store>;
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

namespace HashtagExt {
const std::string& Name(const ::Hashtag::Item& hashtag);
}

}  // namespace Qel
