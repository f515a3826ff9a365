#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/base/Bytes.h"
#include "tools/pack/SourceTree.h"

namespace Qel::Packing {

// The assets of a group, by path.
using AssetFiles = std::map<std::string, Bytes>;

// Which assets of a group name which others as "@path".
class References {
 public:
  // Adds to `problems` the files that are no JSON though they should be, references that lead nowhere, and cycles.
  References(const AssetFiles& assets, const SourceTree& builtin, std::vector<std::string>& problems);

  // The other folders that the assets of `folder` need, however indirectly.
  std::set<std::string> FoldersNeededBy(const std::string& folder) const;

 private:
  void FindCycles(const std::string& path, std::vector<std::string>& way, std::set<std::string>& cleared,
                  std::vector<std::string>& problems) const;

  std::map<std::string, std::vector<std::string>> needs;  // only those within the group
};

}  // namespace Qel::Packing
