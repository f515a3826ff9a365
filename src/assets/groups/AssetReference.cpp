/*
 * Counts one use of each listed bundle for as long as the reference exists, and sums sizes over
 * such lists.
 */
#include "assets/groups/AssetReference.h"

#include "engine/task/Combine.h"

namespace Qel {

AssetReference::AssetReference(BundleList bundles) : dependencies(std::move(bundles)) {
  // The whole list is checked before any use is counted: when a constructor throws, the destructor
  // doesn't run, and uses counted so far would not be released.
  for (const auto& bundle : dependencies) {
    if (!bundle) throw RetryableException("AssetBundleCache is disposed.");
  }
  for (const auto& bundle : dependencies) bundle->Use();
}

AssetReference::~AssetReference() {
  for (const auto& bundle : dependencies) {
    if (bundle) bundle->Release();
  }
}

Task<> AssetReference::Prepare() const {
  std::vector<Task<>> preparations;
  for (const auto& bundle : dependencies) preparations.push_back(bundle->Prepare());
  return All(std::move(preparations));
}

int64_t DownloadedBytes(const BundleList& bundles) {
  int64_t sum = 0;
  for (const auto& bundle : bundles) sum += bundle ? bundle->DownloadedBytes() : 0;
  return sum;
}

int64_t TotalBytes(const BundleList& bundles) {
  int64_t sum = 0;
  for (const auto& bundle : bundles) sum += bundle ? bundle->entry.size : 0;
  return sum;
}

}  // namespace Qel
