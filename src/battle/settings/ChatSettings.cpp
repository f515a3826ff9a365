/*
 * Gives the three lists of chat lines their field names, and finds a line by its id across all of
 * them.
 */
#include "battle/settings/ChatSettings.h"

#include "engine/fields/Fields.h"
#include "shell/settings/ServedSettings.h"

namespace Qel {

namespace {
const ServedSettings<ChatSettings> servedChatSettings("System/ChatSettings");
}

void ChatSettings::Fields(FieldVisitor& f) {
  f("greetingChat", greetingChat);
  f("strategyChat", strategyChat);
  f("emotion", emotion);
}

// The pointer goes into the list itself, so it holds only until that list changes.
const Game::Chat::Data* ChatSettings::GetData(int32_t id) const {
  for (const std::vector<Game::Chat::Data>* list : {&greetingChat, &strategyChat, &emotion}) {
    const auto found = std::ranges::find(*list, id, &Game::Chat::Data::id);
    if (found != list->end()) return &*found;
  }
  return nullptr;
}

}  // namespace Qel
