#pragma once

#include "core/game/Layers.h"
#include "core/game/StageMaterial.h"
#include "engine/physics/RaycastHit.h"

namespace Qel {

class SceneObject;

// What a player stands on.
inline constexpr LayerMask GroundLayers = LayerMask::Of(Game::LayerDefault, Game::LayerCharacterObstacle);
// What stops a shot.
inline constexpr LayerMask ShotStopLayers = LayerMask::Of(Game::LayerDefault, Game::LayerWeaponObstacle);
// What blocks sight and forced moves.
inline constexpr LayerMask ObstacleLayers =
    LayerMask::Of(Game::LayerDefault, Game::LayerCharacterObstacle, Game::LayerWeaponObstacle, Game::LayerObjectServer,
                  Game::LayerObjectClient);

// Where a shot ends.
struct ShotHit : RaycastHit {
  bool IsOnStage() const;
  Game::StageMaterial Material() const;
};

// The nearest hit on the line, on the side of `shooter`. The colliders of the shooter and of its twins don't count.
ShotHit CastShot(const Vec3& from, const Vec3& to, LayerMask layers, const SceneObject& shooter);

}  // namespace Qel
