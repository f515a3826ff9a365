#pragma once

#include <cstdint>

namespace Qel {

// The states of a drone.
enum class DroneState : int32_t {
  Invalid = 0,
  Idle = 1,
  Move = 2,
  Aim = 3,
  Fire = 4,
  Knockback = 5,
  Knockdown = 6,
  Stun = 7,
  Broken = 8,
  NumOfValues = 9,
};

}  // namespace Qel
