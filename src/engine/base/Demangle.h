#pragma once

#include <string>

namespace Qel {

// Spells a function or a class as code does, from its name in the binary. Any other text is returned as it is.
std::string Demangle(const char* name);

}  // namespace Qel
