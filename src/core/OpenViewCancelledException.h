#pragma once

#include <stdexcept>

namespace Qel {

// A presenter throws it while it prepares, to keep its view closed. It is no failure that the player is told of.
struct OpenViewCancelledException : std::runtime_error {
  OpenViewCancelledException() : runtime_error("the opening of the view was cancelled") {}
};

}  // namespace Qel
