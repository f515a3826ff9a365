#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/base/Bytes.h"

namespace Qel::Packing {

// The files below a folder, by their path from there; hidden ones are left out. Empty if there is no such folder.
class SourceTree {
 public:
  explicit SourceTree(std::filesystem::path folder);

  // Sorted.
  const std::vector<std::string>& Paths() const { return paths; }
  bool Has(const std::string& path) const;
  Bytes Read(const std::string& path) const;

 private:
  const std::filesystem::path folder;
  std::vector<std::string> paths;
};

// "Fx/skill/" of "Fx/skill/hit.prefab"; empty at the top.
inline std::string FolderOf(const std::string& path) { return path.substr(0, path.rfind('/') + 1); }

}  // namespace Qel::Packing
