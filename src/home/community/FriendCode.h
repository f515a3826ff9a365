#pragma once

#include <string>

#include "engine/task/Task.h"

namespace Qel {

// Lets the player and the owner of a friend code follow each other, if the player agrees; the texts of TextUIFollow
// must be loaded. Anybody may have written the code, so the player is told if it belongs to nobody.
Task<> FollowByFriendCode(std::string code);

}  // namespace Qel
