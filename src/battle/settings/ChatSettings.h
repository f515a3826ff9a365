#pragma once

#include <vector>

#include "core/game/Chat.h"
#include "engine/object/Asset.h"

namespace Qel {

class FieldVisitor;

// The stock of chat lines, by kind. A battle does not read it: each player brings their own set.
struct ChatSettings : Asset {
  void Fields(FieldVisitor& f);
  // The first with that id, in the order of the lists. Null if there is none.
  const Game::Chat::Data* GetData(int32_t id) const;

  std::vector<Game::Chat::Data> greetingChat;
  std::vector<Game::Chat::Data> strategyChat;
  std::vector<Game::Chat::Data> emotion;
};

}  // namespace Qel
