#pragma once

#include <span>
#include <string_view>

#include "engine/object/Ref.h"
#include "engine/task/Task.h"

namespace Qel {

class PlayerServer;

// What a developer may do to the device's own player and to the battle. It works where the battle's server runs in this
// program, so not online.
struct DebugCommand {
  std::string_view command;
  float amount;
  void (*callback)(PlayerServer& player, float amount);
  bool isHeld = false;  // a switch: it is called in each frame while it is on, and then once with 0
};

std::span<const DebugCommand> DebugCommands();
// Empty without a battle that takes commands.
Ref<PlayerServer> CommandedPlayer();
// Brings the player back from among the spectators.
Task<> Resurrect(Ref<PlayerServer> player);

}  // namespace Qel
