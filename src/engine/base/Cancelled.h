#pragma once

namespace Qel {

// Thrown into a task that is no longer wanted, or whose result will never come. It deliberately does not derive from
// std::exception, so that error handlers don't retry it or show it to the player.
struct Cancelled {};

}  // namespace Qel
