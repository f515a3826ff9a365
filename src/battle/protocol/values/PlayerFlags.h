#pragma once

#include <cstdint>

namespace Qel {

// The bits of a player's flag word.
enum class PlayerFlag : int32_t {
  Invincible = 1 << 0,
  Exit = 1 << 1,
  Attack = 1 << 2,
  Flying = 1 << 3,
  Crouch = 1 << 4,
  CanAttack = 1 << 5,
  Bot = 1 << 6,
  GameOver = 1 << 7,
  Invisible = 1 << 8,
  ChangedGold = 1 << 9,
};

// The bits that a client reports about itself.
enum class ClientFlag : int32_t {
  Ready = 1 << 0,
};

}  // namespace Qel
