/*
 * Keeps the bundles of the latest catalogue and an index from paths and keys to them, and serves
 * asset bytes out of the opened bundles. An update replaces the bundles first, then forgets
 * assets, and then rebuilds the index. The map owns the instances, while listings hold Refs that
 * become null when an instance ends; the update and Fetch both rely on that to notice a bundle
 * that has gone.
 */
#include "assets/groups/BundleStore.h"

#include <algorithm>

#include "engine/assets/AssetGroup.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Log.h"
#include "engine/net/Url.h"

namespace Qel {
namespace {

std::string PathOf(const std::string& fullName) {
  return fullName.substr(fullName.starts_with(BUNDLE_ASSET_UPPER_PATH) ? BUNDLE_ASSET_UPPER_PATH.size() : 0);
}

}  // namespace

void BundleStore::UpdateInternalInstances(const CatalogInstance::Edition& edition) {
  if (edition.hash == catalogHash) return;
  // This ends the dropped instances, which makes the old listings' Refs to them null for the test
  // below.
  const size_t removed = ReplaceBundles(edition.catalog);
  // Do this before the listings are replaced: the old ones tell which assets came from a removed bundle. A folder may
  // also have gained an asset.
  Forget([this](const std::string& path) {
    const auto old = listings.find(path);
    return old == listings.end() || std::ranges::any_of(old->second.dependencies, std::logical_not());
  });
  ListAssets(edition.catalog);

  std::vector<const AssetCatalogEntry*> current;
  // A kept instance goes on with its old entry, whose hash names its file, so the names to keep
  // come from the instances and not from the catalogue.
  for (const auto& [name, bundle] : bundles) current.push_back(&bundle->entry);
  cache->KeepOnly(current);
  // Set last, so that an update that throws is run again by the next call.
  catalogHash = edition.hash;
  Log::Info("Internal instances are updated. ({} removed)", removed);
}

// If A, B and C exist and the catalogue lists A unchanged, B with another crc and a new D, then A
// is moved over, B and D are made anew, and the result is 2, for the old B and C. Those two end
// when `previous` goes out of scope.
size_t BundleStore::ReplaceBundles(const AssetCatalog& catalog) {
  auto previous = std::exchange(bundles, {});
  for (const AssetCatalogEntry& entry : catalog.entries) {
    if (const auto old = previous.find(entry.name); old != previous.end() && old->second->entry.crc == entry.crc) {
      bundles.insert(previous.extract(old));
    } else {
      bundles[entry.name] = MakeOwn<AssetBundleInstance>(entry, uriPrefix + EscapeUrl(entry.name, "/"),
                                                         ToBytes(catalog.assetEncryptionKey), cache);
    }
  }
  return previous.size();
}

void BundleStore::ListAssets(const AssetCatalog& catalog) {
  listingsByKey.clear();
  listings.clear();
  predownloadSet.clear();
  for (const AssetCatalogEntry& entry : catalog.entries) {
    BundleList dependencies{bundles.at(entry.name).Get()};
    if (entry.predownload) predownloadSet.push_back(dependencies.front());
    for (const std::string& name : entry.dependencies) dependencies.emplace_back(bundles.at(name).Get());
    for (const std::string& fullName : entry.assets) {
      const std::string path = PathOf(fullName);
      listingsByKey[std::string(AssetKey(fullName))] = &(listings[path] = {path, fullName, dependencies});
    }
  }
}

const BundleStore::Listing* BundleStore::Find(std::string_view key) const {
  const auto found = listingsByKey.find(key);
  return found == listingsByKey.end() ? nullptr : found->second;
}

BundleList BundleStore::BundlesToFetch() const {
  BundleList missing = predownloadSet;
  std::erase_if(missing, [](const auto& bundle) { return bundle->IsCached(); });
  return missing;
}

Task<AssetData> BundleStore::Fetch(std::string path) {
  const auto found = listings.find(path);
  if (found == listings.end()) throw AssetError(path + ": the catalogue has no such asset");
  // Copied, because an update during the wait replaces the listings.
  const std::string fullName = found->second.fullName;
  const Ref<AssetBundleInstance> holder = found->second.dependencies.front();
  const AssetReference use({holder});
  co_await use.Prepare();

  if (!holder) throw RetryableException("AssetBundleCache is disposed.");
  const std::optional<ByteView> bytes = holder->AssetBundle()->Find(fullName);
  if (!bytes) throw AssetError(fmt::format("{}: it is not in {}", path, holder->entry.name));
  // The data takes its own share of the bundle, as the bytes point into it and `use` ends here.
  co_return AssetData{path, *bytes, holder->AssetBundle()};
}

std::vector<std::string> BundleStore::List(const std::string& folder) const {
  std::vector<std::string> paths;
  // Sorted paths put a folder's content in one run. For "ui/" the result has "ui/a" but not
  // "ui/icons/b", whose rest still contains a '/'.
  for (auto next = listings.lower_bound(folder); next != listings.end() && next->first.starts_with(folder); ++next) {
    const std::string_view name = std::string_view(next->first).substr(folder.size());
    if (name.find('/') == std::string_view::npos && name != AssetGroupFileName) paths.push_back(next->first);
  }
  return paths;
}

AssetStore& BundleStore::StoreOf(const std::string& path) {
  const bool isOurs = path.ends_with('/') ? !List(path).empty() : listings.contains(path);
  return isOurs ? static_cast<AssetStore&>(*this) : *BuiltinAssets::I();
}

}  // namespace Qel
