#pragma once

#include <string>
#include <vector>

#include "engine/net/NetError.h"
#include "engine/task/Task.h"

namespace Qel {

// Returns the numeric addresses of a host, at least one, with IPv4 before IPv6. A numeric address is returned at once.
// Fails with NetError.
Task<std::vector<std::string>> LookUpHost(std::string host);

}  // namespace Qel
