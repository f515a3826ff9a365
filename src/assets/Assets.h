#pragma once

#include <string>
#include <string_view>

#include "assets/groups/AssetProgress.h"
#include "engine/object/Asset.h"
#include "engine/scene/Scene.h"
#include "engine/task/Task.h"

namespace Qel {

// Access to the asset server: the registry of asset groups, and the operations on one or all of them. Game code loads
// through ResourceManager and StageAssets; only the login and the settings call this directly.
namespace Assets {

// Registers the groups "default" and "stage", in place of any before. `serverUrl` may be a "file" address.
void UseServer(std::string_view serverUrl, std::string_view catalogKey);
bool HasProviders();
// This platform's folder on an asset server.
inline constexpr std::string_view PlatformName = "linux";

// Each of these throws std::out_of_range at the call for a group that is not registered.

// Empty if the group has no such asset. Fails with the reason: WebRequestException, CatalogError, CryptoError,
// AssetError, RetryableException or std::system_error. Every other result is paired with one UnloadAsset.
Task<AssetRef<Asset>> LoadAssetAsync(std::string_view group, std::string fullName);
void UnloadAsset(std::string_view group, const AssetRef<Asset>& asset);
// The same, and empty also if it is not a T.
template <class T>
Task<AssetRef<T>> LoadAssetAsync(std::string_view group, std::string fullName) {
  return [](std::string group, Task<AssetRef<Asset>> loading) -> Task<AssetRef<T>> {
    const AssetRef<Asset> asset = co_await std::move(loading);
    if (asset && !asset.template As<T>()) UnloadAsset(group, asset);
    co_return asset.template As<T>();
  }(std::string(group), LoadAssetAsync(group, std::move(fullName)));
}
// `onProgressCreated` is called before this returns.
Task<Ref<Scene>> LoadSceneAsync(std::string_view group, std::string sceneName, SceneMode mode,
                                OnProgressCreated onProgressCreated = {});

// These act on all groups, one after the other.

// The next operation asks the server whether the catalogues have changed.
void SetDirty();
// Removes the cached bundles that this run has not used.
void ClearCache();
// The sum of the holds on the loaded assets and scenes: for finding leaks.
size_t HoldCount();
Task<int64_t> GetPredownloadBytes();
Task<> PredownloadAssets(OnDownloadProgress onProgress = {});

}  // namespace Assets

namespace DefaultAssets {

inline constexpr std::string_view AssetProviderName = "default";

template <class T>
Task<AssetRef<T>> LoadAssetAsync(std::string fullName) {
  return Assets::LoadAssetAsync<T>(AssetProviderName, std::move(fullName));
}
inline void UnloadAsset(const AssetRef<Asset>& asset) { Assets::UnloadAsset(AssetProviderName, asset); }

}  // namespace DefaultAssets

namespace StageAssets {

inline constexpr std::string_view AssetProviderName = "stage";

// Loads a scene by its file name, without folder and extension. If the group has no such scene, the built-in one is
// loaded.
inline Task<Ref<Scene>> LoadSceneAsync(std::string sceneName, SceneMode mode,
                                       OnProgressCreated onProgressCreated = {}) {
  return Assets::LoadSceneAsync(AssetProviderName, std::move(sceneName), mode, std::move(onProgressCreated));
}
// Completes at once. A scene's bundles are released whether it is unloaded here or in another way.
Task<> UnloadScene(Ref<Scene> scene);

}  // namespace StageAssets
}  // namespace Qel
