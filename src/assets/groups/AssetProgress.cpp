/*
 * Fixes at the start which bundles a scene load must fetch, so that its total stays the same while
 * they become cached.
 */
#include "assets/groups/AssetProgress.h"

#include "assets/groups/AssetReference.h"

namespace Qel {

int64_t AssetProgress::DownloadedBytes() const { return Qel::DownloadedBytes(nonCachedBundles); }

void AssetProgress::BeginBundles(const BundleList& bundles) {
  nonCachedBundles = bundles;
  std::erase_if(nonCachedBundles, [](const auto& bundle) { return bundle->IsCached(); });
  totalBytes = Qel::TotalBytes(nonCachedBundles);
  type = ProgressType::AssetBundleLoading;
}

}  // namespace Qel
