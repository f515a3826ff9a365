#pragma once

#include "engine/task/Task.h"

// The street behind the home's screens.
namespace Qel::HomeStage {

// In place of all other scenes. It puts the player's own gang there, and the main camera before it. The gang is
// combined from its parts once `tables`, the load of the master data, has ended.
Task<> Load(Task<> tables);

}  // namespace Qel::HomeStage
