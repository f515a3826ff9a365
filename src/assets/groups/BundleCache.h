#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <vector>

#include "engine/bundle/AssetCatalog.h"
#include "engine/bundle/Bundle.h"
#include "engine/task/Task.h"

namespace Qel {

// The on-disk cache of one group's bundles: one file each, named by bundle and version. Queries are answered from
// memory, and disk access runs on the thread pool. The group's provider owns it.
class BundleCache : public Object {
 public:
  explicit BundleCache(std::filesystem::path folder) : folder(std::move(folder)) {}

  // Scans the cache folder, once. Await it before calling anything else.
  Task<> WhenReady();

  bool Holds(const AssetCatalogEntry& entry) const { return files.contains(FileName(entry)); }
  // Returns the bundle's path, and marks the bundle as used in this run.
  std::filesystem::path Use(const AssetCatalogEntry& entry);
  // Fails with BundleError for bytes that are not the entry's, and with std::system_error. A battle server has nobody
  // to ask for room on the disk: there a bundle that can't be written is returned instead, and lives in memory.
  Task<Bundle::Shared> Store(AssetCatalogEntry entry, Bytes file);
  // Forgets a file that has turned out to be damaged. The next Store replaces it.
  void ForgetFile(const AssetCatalogEntry& entry) { files.erase(FileName(entry)); }

  // Removes all other bundles and versions.
  void KeepOnly(const std::vector<const AssetCatalogEntry*>& entries);
  // Removes the bundles that this run has not used, and logs how much that freed.
  void ClearUnused();

 private:
  using Names = std::set<std::string>;

  static std::string FileName(const AssetCatalogEntry& entry);
  Task<> Scan();

  const std::filesystem::path folder;
  Names files;
  Names used;
  Task<> scanning;
};

}  // namespace Qel
