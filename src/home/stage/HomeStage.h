#pragma once

#include "engine/task/Task.h"

// The street behind the home's screens.
namespace Qel::HomeStage {

inline constexpr std::string_view CameraName = "HomeLobby";

// Loads it in place of all other scenes, and puts the main camera before it.
Task<Ref<Scene>> Load();

}  // namespace Qel::HomeStage
