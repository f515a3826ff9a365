#pragma once

#include <cstdint>

namespace Qel {

// Names a connection within one DatagramNetworkProvider. They count from 1 and are never used twice.
using ConnectionId = int32_t;
inline constexpr ConnectionId NoConnection = -1;

}  // namespace Qel
