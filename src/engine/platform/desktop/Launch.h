#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Qel {

// Starts the program that the first word names, from the PATH, and lets it go its own way. No shell sees the words.
// Returns whether it was started. Only a run with a window starts anything: nobody sits in front of the others.
bool Launch(std::vector<std::string> words);

// An "http" or "https" address, with all escaped that has no place in one. Nothing for any other text: addresses come
// from servers, and other schemes open files and run programs.
std::optional<std::string> AsWebAddress(std::string_view text);

}  // namespace Qel
