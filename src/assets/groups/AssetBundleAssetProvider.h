#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <unordered_map>

#include "assets/groups/AssetProgress.h"
#include "assets/groups/AssetReference.h"
#include "engine/object/Asset.h"
#include "engine/object/Own.h"
#include "engine/scene/Scene.h"

namespace Qel {

class BundleStore;
class CatalogInstance;
class Predownload;

// Serves one asset group from a folder of an asset server, through a cache on the device. The registry of `Assets`
// owns it. Every operation that needs the catalogue fetches it first, if it is not known to be current.
class AssetBundleAssetProvider : public Object {
 public:
  AssetBundleAssetProvider(std::string uriPrefix, Bytes catalogKey, const std::filesystem::path& cacheFolder);

  // The next operation asks the server whether the catalogue has changed.
  void SetDirty();

  // Empty if the catalogue has no such name. Any other result keeps the asset in memory and its bundles open until
  // one UnloadAsset; after that it lives for as long as AssetRefs hold it.
  Task<AssetRef<Asset>> LoadAssetAsync(std::string fullName);
  void UnloadAsset(const Asset& asset);

  // A scene that the catalogue doesn't have is a built-in one. Its bundles stay open until it is unloaded, by whomever.
  Task<Ref<Scene>> LoadSceneAsync(std::string sceneName, SceneMode mode, OnProgressCreated onProgressCreated);

  Task<int64_t> GetPredownloadBytes();
  // Reports every frame, and never after the task has ended.
  Task<> PredownloadAssets(OnDownloadProgress onProgress);
  // Removes the cached bundles that this run has not used.
  void ClearCache();
  size_t HoldCount() const;

 private:
  struct HeldAsset {
    AssetRef<Asset> asset;
    AssetReference reference;
  };

  void OnDestroy() override;
  void OnSceneUnloaded(Scene& scene) { heldScenes.erase(&scene); }

  Task<> EnsureCatalog();
  template <class T>
  Task<T> Attempt(std::function<Task<T>()> attempt);
  Task<AssetRef<Asset>> LoadAssetInternal(std::string fullName);
  Task<Ref<Scene>> LoadSceneInternal(std::string sceneName, SceneMode mode, std::shared_ptr<AssetProgress> progress);
  Task<int64_t> GetPredownloadBytesInternal();
  Task<> PredownloadInternal(OnDownloadProgress onProgress);

  Own<CatalogInstance> catalog;
  Own<BundleCache> cache;
  Own<BundleStore> store;
  Own<Predownload> predownload;
  std::unordered_multimap<const Asset*, HeldAsset> heldAssets;  // one for each load that is not given back
  std::unordered_map<const Scene*, AssetReference> heldScenes;
};

}  // namespace Qel
