/*
 * Keeps one provider for each asset group and forwards every operation to it. Calls for a single
 * group look it up by name, and calls for all groups go through a list of the providers in the
 * order of their names. UseServer has to fill the registry first: until then a lookup throws, and
 * the operations on all groups find nothing to do.
 */
#include "assets/Assets.h"

#include <map>
#include <numeric>

#include "assets/groups/AssetBundleAssetProvider.h"
#include "engine/base/Log.h"
#include "engine/object/Service.h"
#include "engine/storage/Folders.h"

namespace Qel {
namespace {

using Provider = AssetBundleAssetProvider;

// Owns the providers, by the name of their group.
struct AssetProviders : Service<AssetProviders> {
  void OnDestroy() override { byName.clear(); }

  // The transparent comparison lets a string_view be looked up without building a string.
  std::map<std::string, Own<Provider>, std::less<>> byName;
};

Provider& ProviderOf(std::string_view group) {
  const auto& providers = AssetProviders::I()->byName;
  const auto found = providers.find(group);
  if (found == providers.end()) throw std::out_of_range(fmt::format("there is no asset group '{}'", group));
  return *found->second;
}

// A copy of the references, so that a loop which awaits between providers doesn't walk a map that
// UseServer may change meanwhile.
std::vector<Ref<Provider>> AllProviders() {
  std::vector<Ref<Provider>> all;
  for (const auto& [name, provider] : AssetProviders::I()->byName) all.emplace_back(provider.Get());
  return all;
}

}  // namespace

namespace Assets {

void UseServer(std::string_view serverUrl, std::string_view catalogKey) {
  for (const std::string_view group : {DefaultAssets::AssetProviderName, StageAssets::AssetProviderName}) {
    // The group's name ends both the address and the cache folder, which keeps the groups apart:
    // "stage" is read from the server's address followed by "/linux/stage".
    AssetProviders::I()->byName[std::string(group)] =
        MakeOwn<Provider>(fmt::format("{}/{}/{}", serverUrl, PlatformName, group), ToBytes(catalogKey),
                          Folders::Data() / "ManagedAssetsCache" / group);
  }
}

bool HasProviders() { return !AssetProviders::I()->byName.empty(); }

Task<AssetRef<Asset>> LoadAssetAsync(std::string_view group, std::string fullName) {
  return ProviderOf(group).LoadAssetAsync(std::move(fullName));
}

void UnloadAsset(std::string_view group, const AssetRef<Asset>& asset) {
  // An empty asset returns before the lookup, so it is accepted even for a group that isn't
  // registered.
  if (asset) ProviderOf(group).UnloadAsset(*asset);
}

Task<Ref<Scene>> LoadSceneAsync(std::string_view group, std::string sceneName, SceneMode mode,
                                OnProgressCreated onProgressCreated) {
  return ProviderOf(group).LoadSceneAsync(std::move(sceneName), mode, std::move(onProgressCreated));
}

void SetDirty() {
  for (const auto& provider : AllProviders()) provider->SetDirty();
}

void ClearCache() {
  for (const auto& provider : AllProviders()) provider->ClearCache();
}

size_t HoldCount() {
  size_t sum = 0;
  for (const auto& provider : AllProviders()) sum += provider->HoldCount();
  return sum;
}

Task<int64_t> GetPredownloadBytes() {
  int64_t sum = 0;
  for (const auto& provider : AllProviders()) sum += co_await provider->GetPredownloadBytes();
  co_return sum;
}

Task<> PredownloadAssets(OnDownloadProgress onProgress) {
  const std::vector<Ref<Provider>> providers = AllProviders();
  std::vector<int64_t> totals;
  // All sizes are asked for before the first download, so that the total covers every group from
  // the first report on.
  for (const auto& provider : providers) totals.push_back(co_await provider->GetPredownloadBytes());

  int64_t finishedBytes = 0;
  // With sizes of 100 and 50, 30 bytes into the first group reports 30 of 150, and 20 bytes into
  // the second reports 120 of 150.
  const auto report = [&](int64_t downloadedBytes) {
    if (onProgress) onProgress(finishedBytes + downloadedBytes, std::reduce(totals.begin(), totals.end()));
  };
  for (size_t i = 0; i < providers.size(); ++i) {
    co_await providers[i]->PredownloadAssets([&](int64_t downloadedBytes, int64_t totalBytes) {
      // The provider's current total replaces the earlier size. If the 50 above becomes 60, the
      // next report is out of 160, and finishedBytes later grows by 60 too.
      totals[i] = totalBytes;
      report(downloadedBytes);
    });
    finishedBytes += totals[i];
  }
  // Reports the end, with both numbers equal, even if no provider called back.
  report(0);
}

}  // namespace Assets

Task<> StageAssets::UnloadScene(Ref<Scene> scene) {
  if (scene) {
    Scenes::I()->Unload(scene);
  } else {
    Log::Warning("You can't unload invalid scene : ");
  }
  // Not a coroutine: the unloading has been requested by the time the caller gets this finished
  // task, whether or not it is awaited.
  return {};
}

}  // namespace Qel
