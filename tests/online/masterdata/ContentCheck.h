#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Qel {

// One line for each row or text of a master-data folder that a row or the code points to and that is missing, and for
// each id or key that stands twice.
std::vector<std::string> FindContentMistakes(const std::filesystem::path& folder);

}  // namespace Qel
