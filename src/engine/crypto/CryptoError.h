#pragma once

#include <stdexcept>

namespace Qel {

// Bytes that can't be decrypted, inflated or decoded, or a key that is none.
struct CryptoError : std::runtime_error {
  using runtime_error::runtime_error;
};

}  // namespace Qel
