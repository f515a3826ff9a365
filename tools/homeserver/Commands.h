#pragma once

#include <string>
#include <string_view>

namespace Qel {
class HomeServer;
}

namespace Qel::Serving {

// What a person can tell the server, at its start or while it runs.
extern const std::string_view CommandHelp;

// Returns a line that tells what was done. Throws std::invalid_argument for a command that it doesn't understand.
std::string RunCommand(HomeServer& server, std::string_view command);

}  // namespace Qel::Serving
