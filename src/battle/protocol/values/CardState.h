#pragma once

#include <cstdint>

namespace Qel {

// Where a loaded card stands in a battle.
enum class CardState : int32_t {
  Standby = 0,
  InUse = 1,
  CoolTime = 2,
};

}  // namespace Qel
