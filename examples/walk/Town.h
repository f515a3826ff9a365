#pragma once

#include "core/game/Layers.h"
#include "engine/scene/SceneObject.h"

namespace Qel::Town {

// Where the stage's player starts.
inline constexpr Vec3 Origin{-100, 0, -370};
// What feet stand on.
inline constexpr LayerMask Ground = LayerMask::Of(Game::LayerDefault, Game::LayerCharacterObstacle);

// Loads the tutorial's stage straight from the project's files, and bakes its paths as the packer does for the game.
// From then on the game's served content and this example's own are built-in assets. Gives the colliders' root.
Ref<SceneObject> LoadStage();
// Adds the gang, the camera, the targets and the wrecking ball.
void Populate();

}  // namespace Qel::Town
