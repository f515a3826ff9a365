#pragma once

#include "engine/task/Task.h"

// The street behind the home's screens.
namespace Qel::HomeStage {

// Loads it in place of all other scenes, and puts the main camera before it.
Task<Ref<Scene>> Load();

// The camera steps back for a whole team, and closer to the player's own gang.
void ShowTeam(bool isTeam);

}  // namespace Qel::HomeStage
