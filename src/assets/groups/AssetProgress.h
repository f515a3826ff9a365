#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/object/Ref.h"

namespace Qel {

class AssetBundleInstance;

enum class ProgressType { None, Preparing, AssetBundleLoading, Loading };

// How far a scene load has come. The load shares it with whoever shows that.
class AssetProgress {
 public:
  ProgressType Type() const { return type; }
  // Counts only the bundles that were not on the device when the load began. The total is -1 until the catalogue is
  // known.
  int64_t DownloadedBytes() const;
  int64_t TotalBytes() const { return totalBytes; }

 private:
  friend class AssetBundleAssetProvider;
  void BeginBundles(const std::vector<Ref<AssetBundleInstance>>& bundles);

  ProgressType type = ProgressType::Preparing;
  std::vector<Ref<AssetBundleInstance>> nonCachedBundles;
  int64_t totalBytes = -1;
};

using OnProgressCreated = std::function<void(std::shared_ptr<const AssetProgress>)>;
using OnDownloadProgress = std::function<void(int64_t downloadedBytes, int64_t totalBytes)>;

}  // namespace Qel
