#pragma once

#include "engine/task/Task.h"

// The street behind the home's screens.
namespace Qel::HomeStage {

// In place of all other scenes. It puts the player's figure there, and the main camera before it.
Task<> Load();

}  // namespace Qel::HomeStage
