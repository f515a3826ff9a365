#pragma once

namespace Qel {

// Thrown into a flow that is no longer wanted, or whose answer will never come. It is no std::exception on purpose:
// a handler for failures must not retry it or show it to the player.
struct Cancelled {};

}  // namespace Qel
