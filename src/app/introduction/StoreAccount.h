#pragma once

#include <cstdint>
#include <string>

#include "engine/task/Task.h"

namespace Qel {

// Makes an account that the server has handed out the device's own. Its code exists nowhere else, so while the disk
// refuses it the player is told, and it is tried again: this ends only when it is stored. An empty code fails.
Task<> StoreAccount(std::string userCode, int64_t userId);

// Whether a code could be stored just now; if not, the player has been told. For before a step that can't be undone.
Task<bool> CheckRoomForAccount();

}  // namespace Qel
