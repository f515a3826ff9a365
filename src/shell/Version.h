#pragma once

#include <string>
#include <string_view>

#include "engine/task/Task.h"

namespace Qel {

// The release, as the store and the home server know it.
std::string_view AppVersion();
// Which build of that release: at most 16 letters, and empty if the build doesn't say.
Task<std::string> LoadBuildVersion();

}  // namespace Qel
