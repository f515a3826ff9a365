#pragma once

#include <string>

#include "engine/task/Task.h"

// What a player may type into the home team's chat.
namespace Qel::TeamChatSender {

constexpr size_t MessageLimitSize = 45;  // in UTF-16 units

// Sends it without invisible letters, and with forbidden words masked. Returns whether the server has taken it; a text
// that is then blank or too long isn't sent.
Task<bool> Send(std::string message);

}  // namespace Qel::TeamChatSender
