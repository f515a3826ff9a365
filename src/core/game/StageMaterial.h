#pragma once

#include <cstdint>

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

}  // namespace Qel::Game
