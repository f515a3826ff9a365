#pragma once

#include <stdexcept>

namespace Qel {

// A pattern that is malformed, names an argument that wasn't given, or asks for an absurd length.
struct FormatError : std::runtime_error {
  using runtime_error::runtime_error;
};

}  // namespace Qel
