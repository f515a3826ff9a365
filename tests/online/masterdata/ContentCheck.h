#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Qel {

// One line for each row or text of a master-data folder that a row, a template or the code points to and that is
// missing, for each id or key that stands twice, and for each text that is out of step between Japanese and English.
std::vector<std::string> FindContentMistakes(const std::filesystem::path& folder);

}  // namespace Qel
