#pragma once

#include <cstdint>

namespace Qel {

// Names a connection of one DatagramNetworkProvider. They count from 1 at its Initialize, and none comes twice.
using ConnectionId = int32_t;
inline constexpr ConnectionId NoConnection = -1;

}  // namespace Qel
