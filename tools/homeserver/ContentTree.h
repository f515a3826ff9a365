#pragma once

#include <filesystem>
#include <string_view>

#include "tools/homeserver/Http.h"

namespace Qel::Serving {

// The file below `root` that the path of a URL names. What lies outside, by ".." or through a link, is not found.
Answer ServeFile(const std::filesystem::path& root, std::string_view urlPath);

}  // namespace Qel::Serving
