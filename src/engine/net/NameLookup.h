#pragma once

#include <string>
#include <vector>

#include "engine/net/NetError.h"
#include "engine/task/Task.h"

namespace Qel {

// The numeric addresses of a host, IPv4 before IPv6; never none. One that is numeric already is given at once.
// Fails with NetError.
Task<std::vector<std::string>> LookUpHost(std::string host);

}  // namespace Qel
