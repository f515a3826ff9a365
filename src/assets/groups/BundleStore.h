#pragma once

#include <map>
#include <string>

#include "assets/groups/AssetReference.h"
#include "assets/groups/CatalogInstance.h"
#include "engine/assets/AssetStore.h"
#include "engine/object/Own.h"

namespace Qel {

// The assets of one group as its latest catalogue lists them: which bundles there are, and which of them each asset
// needs. Its paths are those that content refers to; what it doesn't have comes from the built-in assets. The group's
// provider owns it.
class BundleStore : public AssetStore {
 public:
  struct Listing {
    std::string path;
    std::string fullName;
    BundleList dependencies;  // the bundle that holds it comes first
  };

  BundleStore(std::string uriPrefix, Ref<BundleCache> cache) : uriPrefix(std::move(uriPrefix)), cache(cache) {}

  // Updates the bundle list from a catalogue. Unchanged bundles stay open, and their assets remain the same objects.
  void UpdateInternalInstances(const CatalogInstance::Edition& edition);
  const std::string& CatalogHash() const { return catalogHash; }

  // Finds an asset by its full name, or a scene by its name. Returns null if the catalogue has none. The pointer is
  // valid until the next wait.
  const Listing* Find(std::string_view key) const;
  // The bundles of the predownload set that are not on the device.
  BundleList BundlesToFetch() const;

 private:
  Task<AssetData> Fetch(std::string path) override;
  std::vector<std::string> List(const std::string& folder) const override;
  AssetStore& StoreOf(const std::string& path) override;
  void OnDestroy() override { bundles.clear(); }

  size_t ReplaceBundles(const AssetCatalog& catalog);
  void ListAssets(const AssetCatalog& catalog);

  const std::string uriPrefix;
  const Ref<BundleCache> cache;

  std::string catalogHash;
  std::map<std::string, Own<AssetBundleInstance>> bundles;  // by name
  std::map<std::string, Listing> listings;                  // by path
  TextMap<const Listing*> listingsByKey;
  BundleList predownloadSet;
};

}  // namespace Qel
