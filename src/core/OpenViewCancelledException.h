#pragma once

#include <stdexcept>

namespace Qel {

// A presenter throws this from Prepare to keep its view closed. No error is shown to the player.
struct OpenViewCancelledException : std::runtime_error {
  OpenViewCancelledException() : runtime_error("the opening of the view was cancelled") {}
};

}  // namespace Qel
