#pragma once

#include <vector>

#include "assets/groups/AssetBundleInstance.h"

namespace Qel {

using BundleList = std::vector<Ref<AssetBundleInstance>>;

// Keeps a set of bundles open while it exists. Each load has its own, so it releases exactly the bundles that it
// opened, even if the catalogue has changed since.
class AssetReference {
 public:
  explicit AssetReference(BundleList bundles);
  AssetReference(AssetReference&& other) noexcept : dependencies(std::exchange(other.dependencies, {})) {}
  AssetReference& operator=(AssetReference&& other) noexcept {
    std::swap(dependencies, other.dependencies);
    return *this;
  }
  ~AssetReference();

  // Fetches and opens all bundles in parallel. When all have finished, it throws the first failure, if any.
  Task<> Prepare() const;

 private:
  BundleList dependencies;
};

// Returns the bytes received so far for these bundles. A bundle that a newer catalogue has dropped counts as 0.
int64_t DownloadedBytes(const BundleList& bundles);
int64_t TotalBytes(const BundleList& bundles);

}  // namespace Qel
