#pragma once

#include <string>
#include <string_view>

namespace Qel {

// 16 hexadecimal digits that are drawn once, and kept in this file of the profile's data folder. If the disk fails,
// that is logged, and the next call draws others.
std::string PersistentIdentifier(std::string_view fileName);

}  // namespace Qel
