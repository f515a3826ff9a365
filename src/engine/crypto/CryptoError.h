#pragma once

#include <stdexcept>

namespace Qel {

// Thrown for data that can't be decrypted, inflated or decoded, and for an invalid key.
struct CryptoError : std::runtime_error {
  using runtime_error::runtime_error;
};

}  // namespace Qel
