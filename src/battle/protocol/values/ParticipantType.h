#pragma once

#include <cstdint>

namespace Qel {

// How a user takes part in a battle.
enum class ParticipantType : int32_t {
  Player = 0,
  Audience = 1,
  Replay = 2,
};

}  // namespace Qel
