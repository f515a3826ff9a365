/*
 * Shortens a demangled type name to its last part.
 */
#include "engine/base/TypeName.h"

#include "engine/base/Demangle.h"

namespace Qel {

std::string TypeName(const std::type_info& type) {
  const std::string name = Demangle(type.name());
  // The search starts at the first '<', so that A::B<C::D> gives B<C::D>, not D>.
  const size_t scope = name.rfind("::", name.find('<'));
  return scope == std::string::npos ? name : name.substr(scope + 2);
}

}  // namespace Qel
