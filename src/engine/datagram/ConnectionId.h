#pragma once

#include <cstdint>

namespace Qel {

// Identifies a connection of one DatagramNetworkProvider. Ids count from 1 after Initialize, and are never reused.
using ConnectionId = int32_t;
inline constexpr ConnectionId NoConnection = -1;

}  // namespace Qel
