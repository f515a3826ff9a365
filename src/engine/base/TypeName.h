#pragma once

#include <string>
#include <typeinfo>

namespace Qel {

// The name of a class as templates and the log spell it: without namespaces and outer classes.
std::string TypeName(const std::type_info& type);

}  // namespace Qel
