#pragma once

#include <cstdint>
#include <string>

#include "engine/task/Task.h"

namespace Qel {

// Saves an account that the server has just issued as this device's account. The code exists nowhere else, so if the
// write fails, the player is told and the write is retried until it succeeds. An empty code fails.
Task<> StoreAccount(std::string userCode, int64_t userId);

// Checks that an account code could be saved now, and tells the player if not. Call it before a step that can't be
// undone.
Task<bool> CheckRoomForAccount();

}  // namespace Qel
