/*
 * Serves assets and scenes from downloaded bundles, and keeps the bundles held for as long as what
 * came from them is in use. Each load, size query or predownload first brings the catalogue up to
 * date; a load then finds its listing, prepares the bundles it depends on, loads the content and
 * stores the bundle reference beside it. Attempt wraps the loads, retries some failures, and marks
 * the catalogue dirty where the server may have replaced bundles. Public methods tie their tasks
 * to the provider's life.
 */
#include "assets/groups/AssetBundleAssetProvider.h"

#include "assets/groups/Predownload.h"
#include "assets/groups/WebRequestUtility.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Log.h"
#include "engine/scene/Template.h"

namespace Qel {
namespace {

// Counts retries after the first attempt, so a load is tried twice at most.
constexpr int LoadRetries = 1;

// The fallback for a scene that the catalogue doesn't list. It throws if the program has no such
// scene either, so a scene load doesn't return null for an unknown name.
Task<AssetRef<Template>> LoadBuiltinScene(std::string name) {
  Log::Info("Scene {} is not exists in asset bundles. We'll try to load it from client resources.", name);
  const std::optional<std::string> path = BuiltinAssets::I()->FindFile(name + ".scene");
  if (!path) throw AssetError(fmt::format("Loading {} scene operation is null.", name));
  co_return co_await BuiltinAssets::I()->Load<Template>(*path);
}

}  // namespace

AssetBundleAssetProvider::AssetBundleAssetProvider(std::string uriPrefix, Bytes catalogKey,
                                                   const std::filesystem::path& cacheFolder) {
  // Both the catalogue and the store get the prefix with its slash: "a" becomes "a/", and "a/"
  // stays as it is.
  if (!uriPrefix.ends_with('/')) uriPrefix += '/';
  catalog = MakeOwn<CatalogInstance>(uriPrefix, std::move(catalogKey), cacheFolder);
  // The order matters: the store is given a pointer to the cache, and the predownload a pointer to
  // the store.
  cache = MakeOwn<BundleCache>(cacheFolder / "bundles");
  store = MakeOwn<BundleStore>(uriPrefix, cache.Get());
  predownload = MakeOwn<Predownload>(store.Get(), cacheFolder / "predownload_cache.txt");
  Scenes::I()->unloaded.Add(this, &AssetBundleAssetProvider::OnSceneUnloaded);
}

void AssetBundleAssetProvider::OnDestroy() {
  // Destroy the cache first, which cancels every download.
  cache.Reset();
  catalog.Reset();
  // Goes before the store, to which it was given a pointer.
  predownload.Reset();
  store.Reset();
  heldAssets.clear();
  heldScenes.clear();
}

void AssetBundleAssetProvider::SetDirty() { catalog->SetDirty(); }

Task<> AssetBundleAssetProvider::EnsureCatalog() {
  co_await cache->WhenReady();
  // The local keeps this edition of the catalogue while the store reads it.
  const CatalogInstance::Current edition = co_await catalog->Prepare();
  store->UpdateInternalInstances(*edition);
}

template <class T>
Task<T> AssetBundleAssetProvider::Attempt(std::function<Task<T>()> attempt) {
  // The loop ends by a return or a throw. `retryCount` is 1 in the first attempt; if that fails in
  // a way worth retrying, it is 0 in the second, whose failure is thrown.
  for (int retryCount = LoadRetries;; --retryCount) {
    try {
      // Calls the function anew for each attempt, so a retry starts again from EnsureCatalog and
      // sees a catalogue that was marked dirty.
      co_return co_await attempt();
    } catch (const RetryableException& failure) {
      Log::Warning("{}", failure.what());
      if (retryCount == 0) throw;
    } catch (const WebRequestAssetBundleNullException&) {
      SetDirty();  // the server has probably replaced the bundle, so the next attempt asks for the new one
      if (retryCount == 0) throw;
    } catch (const std::exception&) {
      SetDirty();  // the server may have replaced its bundles
      throw;
    }
  }
}

Task<AssetRef<Asset>> AssetBundleAssetProvider::LoadAssetAsync(std::string fullName) {
  // The lambda holds its own copy of the name, because a second attempt needs it again.
  return Attempt<AssetRef<Asset>>([this, fullName] { return LoadAssetInternal(fullName); }).EndWith(this);
}

Task<AssetRef<Asset>> AssetBundleAssetProvider::LoadAssetInternal(std::string fullName) {
  co_await EnsureCatalog();
  const BundleStore::Listing* listing = store->Find(fullName);
  // A name that isn't listed is a normal result, so it causes no retry and doesn't mark the
  // catalogue dirty.
  if (!listing) co_return nullptr;
  // Copied before the waits, during which another call may update the store's catalogue and
  // invalidate `listing`.
  const std::string path = listing->path;
  AssetReference reference(listing->dependencies);
  co_await reference.Prepare();
  const AssetRef<Asset> asset = co_await store->Load(path);
  // The bundle reference moves into the entry and stays there until UnloadAsset. If the load above
  // throws, the reference ends with this coroutine instead.
  heldAssets.emplace(asset.Get(), HeldAsset{asset, std::move(reference)});
  co_return asset;
}

// Extracting the entry may free the asset, so `asset` is used again only when there was no entry.
void AssetBundleAssetProvider::UnloadAsset(const Asset& asset) {
  // Remove the entry before the asset is freed, because freeing it may call this function again.
  if (!heldAssets.extract(&asset)) Log::Warning("{} is given back, but no load holds it", asset.Describe());
}

Task<Ref<Scene>> AssetBundleAssetProvider::LoadSceneAsync(std::string sceneName, SceneMode mode,
                                                          OnProgressCreated onProgressCreated) {
  // Made once, outside the attempts, so the caller watches the same object through a retry.
  const auto progress = std::make_shared<AssetProgress>();
  if (onProgressCreated) onProgressCreated(progress);
  return Attempt<Ref<Scene>>([=, this] { return LoadSceneInternal(sceneName, mode, progress); }).EndWith(this);
}

Task<Ref<Scene>> AssetBundleAssetProvider::LoadSceneInternal(std::string sceneName, SceneMode mode,
                                                             std::shared_ptr<AssetProgress> progress) {
  co_await EnsureCatalog();
  const BundleStore::Listing* found = store->Find(sceneName);
  // A copy, since it is still needed after the waits. For a built-in scene it is empty, so there
  // are no bundles to prepare.
  const BundleStore::Listing listing = found ? *found : BundleStore::Listing();
  AssetReference reference(listing.dependencies);
  progress->BeginBundles(listing.dependencies);
  co_await reference.Prepare();

  progress->type = ProgressType::Loading;
  const Task<AssetRef<Template>> loading = found ? store->Load<Template>(listing.path) : LoadBuiltinScene(sceneName);
  const AssetRef<Template> content = co_await loading;
  const Ref<Scene> scene = Scenes::I()->Load(*content, mode);
  // If no scene was made, the reference isn't stored and ends with this coroutine. Otherwise it is
  // held under the scene.
  if (scene) heldScenes.emplace(scene.Get(), std::move(reference));
  co_return scene;
}

Task<int64_t> AssetBundleAssetProvider::GetPredownloadBytes() { return GetPredownloadBytesInternal().EndWith(this); }

Task<int64_t> AssetBundleAssetProvider::GetPredownloadBytesInternal() {
  co_await EnsureCatalog();
  co_return co_await predownload->MissingBytes();
}

Task<> AssetBundleAssetProvider::PredownloadAssets(OnDownloadProgress onProgress) {
  return PredownloadInternal(std::move(onProgress)).EndWith(this);
}

// Doesn't go through Attempt, so a failure reaches the caller at once, and trying again is up to
// the caller.
Task<> AssetBundleAssetProvider::PredownloadInternal(OnDownloadProgress onProgress) {
  co_await EnsureCatalog();
  try {
    co_await predownload->Run(std::move(onProgress));
  } catch (const std::exception&) {
    SetDirty();  // or every retry would ask for a bundle that the server has replaced
    throw;
  }
}

// Adds the scenes to the store's own count: 3 holds in the store and 1 loaded scene give 4.
size_t AssetBundleAssetProvider::HoldCount() const { return store->HoldCount() + heldScenes.size(); }

void AssetBundleAssetProvider::ClearCache() {
  cache->ClearUnused();
  // The predownload record is cleared along with the bundles, and the catalogue is marked dirty
  // for the next operation.
  predownload->ClearRecord();
  SetDirty();
}

}  // namespace Qel
