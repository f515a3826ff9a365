#pragma once

#include <span>
#include <string_view>

#include "engine/input/InputEvent.h"
#include "engine/object/Ref.h"
#include "engine/task/Task.h"

namespace Qel {

class PlayerServer;

// What a developer may do to the device's own player and to the battle. It works where the battle's server runs in this
// program, so not online.
struct DebugCommand {
  enum Type {
    Pressed,  // a button
    Held,     // a switch: it is called in each frame while it is on, and then once with 0
    Typed     // the developer types the amount
  };

  std::string_view command;
  float amount;
  void (*callback)(PlayerServer& player, float amount);
  Type type = Pressed;
  Key bindKey = Key::None;  // does the same
};

std::span<const DebugCommand> DebugCommands();
// Empty without a battle that takes commands.
Ref<PlayerServer> CommandedPlayer();
// Brings the player back from among the spectators.
Task<> Resurrect(Ref<PlayerServer> player);

}  // namespace Qel
