#pragma once

#include <vector>

#include "assets/groups/AssetBundleInstance.h"

namespace Qel {

using BundleList = std::vector<Ref<AssetBundleInstance>>;

// One use of some bundles: they stay open for as long as it lives. Each load has its own, so it gives back what it
// took, whatever has become of the catalogue meanwhile.
class AssetReference {
 public:
  explicit AssetReference(BundleList bundles);
  AssetReference(AssetReference&& other) noexcept : dependencies(std::exchange(other.dependencies, {})) {}
  AssetReference& operator=(AssetReference&& other) noexcept {
    std::swap(dependencies, other.dependencies);
    return *this;
  }
  ~AssetReference();

  // Fetches and opens them all at once, and fails as the first that failed when all have ended.
  Task<> Prepare() const;

 private:
  BundleList dependencies;
};

// How many of the bytes of these bundles have come. One that a newer catalogue has ended counts for nothing.
int64_t DownloadedBytes(const BundleList& bundles);
int64_t TotalBytes(const BundleList& bundles);

}  // namespace Qel
