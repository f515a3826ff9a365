/*
 * Derives an asset's name and description from its path, which may be empty.
 */
#include "engine/object/Asset.h"

#include <filesystem>

namespace Qel {

std::string Asset::Name() const { return std::filesystem::path(path).stem(); }

std::string Asset::Describe() const { return path.empty() ? Object::Describe() : path; }

}  // namespace Qel
