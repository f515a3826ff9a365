#pragma once

#include <cstdint>

namespace Qel {
class Collider;
}

namespace Qel::Game {

// What a surface is made of, for footsteps and hit effects.
enum class StageMaterial : int32_t {
  Default,
  Stone,
  Wood,
  Metal,
  Plain,
  Soil,
  Cloth,
  Brick,
  Gravel,
  Marble,
  Mud,
  Sand,
  Tutanaga,
  Wiremesh,
  Glass,
  NumMaterials,
};

// The surface "Stage_Wood" is wood. Default for null, and for any other surface.
StageMaterial StageMaterialOf(const Collider* collider);

}  // namespace Qel::Game
