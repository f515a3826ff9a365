#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Qel {

// Starts the program named by the first word, found on the PATH, as a detached process and without a shell. Returns
// whether it was started. A run without a window never starts anything, because nobody is watching it.
bool Launch(std::vector<std::string> words);

// An "http" or "https" address, with all escaped that has no place in one. Nothing for any other text: addresses come
// from servers, and other schemes open files and run programs.
std::optional<std::string> AsWebAddress(std::string_view text);

}  // namespace Qel
