/*
 * Decodes a symbol name through the C++ ABI and frees the malloc'ed result after copying it.
 */
#include "engine/base/Demangle.h"

#include <cstdlib>

#include <cxxabi.h>

namespace Qel {

std::string Demangle(const char* name) {
  char* demangled = abi::__cxa_demangle(name, nullptr, nullptr, nullptr);
  std::string result = demangled ? demangled : name;
  std::free(demangled);
  return result;
}

}  // namespace Qel
