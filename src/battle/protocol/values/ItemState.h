#pragma once

#include <cstdint>

namespace Qel {

// The states of a gold item.
enum class ItemState : int32_t {
  Invalid = 0,
  Init = 1,
  CanGet = 2,
  GetMoving = 3,
  Complete = 4,
  Exit = 5,
};

}  // namespace Qel
