#pragma once

#include <cstdint>
#include <string>

namespace Qel::Game::Chat {

enum class Type : int32_t { Greeting, Strategy, Emotion };

// One fixed line that a player can say in a battle.
struct Data {
  void Fields(auto& f) {
    f("id", id);
    f("type", type);
    f("text", text);
  }

  int32_t id = 0;
  Type type = Type::Greeting;
  std::string text;
};

}  // namespace Qel::Game::Chat
