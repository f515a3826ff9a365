#include "engine/base/TypeName.h"

#include <cstdlib>

#include <cxxabi.h>

namespace Qel {

std::string TypeName(const std::type_info& type) {
  char* demangled = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
  const std::string name = demangled ? demangled : type.name();
  std::free(demangled);
  const size_t scope = name.rfind("::", name.find('<'));
  return scope == std::string::npos ? name : name.substr(scope + 2);
}

}  // namespace Qel
