/*
 * Lists the regular files below a folder once, when constructed, and reads them by their relative
 * path. The list is sorted at the end because Has relies on a binary search; files that appear
 * later aren't found.
 */
#include "tools/pack/SourceTree.h"

#include <algorithm>

#include "engine/assets/AssetReader.h"
#include "engine/storage/Files.h"

namespace Qel::Packing {

SourceTree::SourceTree(std::filesystem::path root) : folder(std::move(root)) {
  if (!std::filesystem::is_directory(folder)) return;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
    const std::string path = entry.path().lexically_relative(folder);
    // The second test catches hidden names at any depth, so "a/.b/c" is left out along with
    // ".b/c".
    const bool isHidden = path.starts_with('.') || path.find("/.") != std::string::npos;
    if (entry.is_regular_file() && !isHidden) paths.push_back(path);
  }
  std::ranges::sort(paths);
}

bool SourceTree::Has(const std::string& path) const { return std::ranges::binary_search(paths, path); }

Bytes SourceTree::Read(const std::string& path) const {
  std::optional<Bytes> bytes = Has(path) ? ReadFile(folder / path) : std::nullopt;
  if (!bytes) throw AssetError(path + ": there is no such file");
  return std::move(*bytes);
}

}  // namespace Qel::Packing
