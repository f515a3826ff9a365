#pragma once

#include <stdexcept>
#include <string>

#include "assets/groups/BundleCache.h"
#include "engine/bundle/Bundle.h"

namespace Qel {

// A step of a load has failed, and a retry may succeed.
struct RetryableException : std::runtime_error {
  using runtime_error::runtime_error;
};

// One bundle of the catalogue: fetched into the cache when it is first needed, and open for as long as it is in use.
// The group's provider owns it, and ends it when a newer catalogue drops or changes the bundle.
class AssetBundleInstance : public Object {
 public:
  // `key` is the catalogue's, for an encrypted bundle.
  AssetBundleInstance(AssetCatalogEntry entry, std::string uri, Bytes key, Ref<BundleCache> cache)
      : entry(std::move(entry)), uri(std::move(uri)), key(std::move(key)), cache(cache) {}

  bool IsCached() const { return cache->Holds(entry); }
  bool IsReady() const { return assetBundle != nullptr; }
  // Null unless it is ready.
  const Bundle::Shared& AssetBundle() const { return assetBundle; }
  // Returns its full size if it is ready or cached, and otherwise the bytes that the latest attempt has received.
  int64_t DownloadedBytes() const;

  const AssetCatalogEntry entry;

 private:
  friend class AssetReference;

  void Use() { ++referenceCount; }
  void Release();
  // Concurrent calls share one preparation.
  Task<> Prepare();

  Task<> PrepareInternal();
  // Without a bundle that lives in memory, it opens the stored file.
  Task<Bundle::Shared> Open(Bundle::Shared inMemory = nullptr);
  // These two return what BundleCache::Store does.
  Task<Bundle::Shared> DownloadWithRetry();
  Task<Bundle::Shared> Download();
  void ThrowIfDisposed() const;
  void OnDestroy() override { assetBundle = nullptr; }

  const std::string uri;
  const Bytes key;
  const Ref<BundleCache> cache;

  int referenceCount = 0;
  Bundle::Shared assetBundle;
  int64_t receivedBytes = 0;
  Task<> prepareTask;
};

}  // namespace Qel
