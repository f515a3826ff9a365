#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "assets/Deliver.h"
#include "assets/PreloadLists.h"
#include "core/IGameSystem.h"
#include "core/Singleton.h"
#include "engine/base/Hash.h"
#include "engine/scene/Template.h"
#include "engine/task/Combine.h"

namespace Qel {

class Sprite;

class Mesh;

// Loads the assets of the default group by path (without extension) and kind (the extension). It caches them by path
// and counts references. A load returns an empty reference if the asset is missing, is not a T, or can't be loaded now,
// and a failure is logged. A failure is thrown only to a caller that joined another caller's cached load of the same
// path. The manager is part of the first scene.
//
// A texture may be asked for as a Sprite, which then shows all of it. Releasing that sprite releases the texture.
//
// The last release removes an asset from the cache, but it is freed only when no AssetRef refers to it, so a release
// never leaves a dangling reference.
class ResourceManager : public Singleton<ResourceManager>, public IGameSystem {
 public:
  struct PathAndKind {
    std::string path;
    std::string kind;
  };
  // Splits an asset's full name, as the catalogue lists it.
  static PathAndKind ParseFullPath(std::string_view fullName);

  void Setup() override { ready = true; }
  bool IsReady() const override { return ready; }

  // Returns the asset if it is cached. It doesn't load it or count a reference.
  template <class T>
  AssetRef<T> GetAsset(std::string_view path) const {
    return Convert<T>(Cached(Shelf::Assets, path));
  }
  // The same for a required asset. Throws std::out_of_range if it is not cached.
  template <class T>
  AssetRef<T> RequireAsset(std::string_view path) const {
    if (AssetRef<T> asset = GetAsset<T>(path)) return asset;
    throw std::out_of_range(std::string(path) + " is not loaded");
  }
  AssetRef<Template> GetPreLoadUIPrefab(std::string_view path) const;

  // Each result is paired with one ReleaseAsset, or ReleaseAssetBgm.
  template <class T>
  Task<AssetRef<T>> LoadAsset(std::string path, std::string kind, bool enableCache) {
    return LoadAs<T>({std::move(path), std::move(kind), enableCache ? Shelf::Assets : Shelf::None});
  }
  template <class T>
  Task<AssetRef<T>> LoadAssetForBgm(std::string path, std::string kind, bool enableCache) {
    return LoadAs<T>({std::move(path), std::move(kind), enableCache ? Shelf::Music : Shelf::None});
  }

  // Doesn't count a reference: the asset stays cached until ReleaseCachedAssets.
  template <class T>
  Task<AssetRef<T>> GetOrLoadAsset(std::string path, std::string kind) {
    return LoadAs<T>({std::move(path), std::move(kind), Shelf::Assets, false});
  }
  // Calls `handler`, at once if the asset is cached, unless `owner` is destroyed or the task cancelled before.
  template <class T>
  Task<> GetOrLoadAsset(std::string path, std::string kind, const Object* owner,
                        std::function<void(AssetRef<T>)> handler) {
    return Deliver(GetOrLoadAsset<T>(std::move(path), std::move(kind)), std::move(handler)).EndWith(owner);
  }

  // The result of loading a directory: its group, which counts as one load, and the paths under which GetAsset finds
  // its members.
  struct Directory {
    AssetRef<Asset> group;
    std::vector<std::string> paths;
  };
  // `directoryPath` ends in '/'.
  Task<Directory> LoadAssetsInDir(std::string directoryPath);

  void ReleaseAsset(const AssetRef<Asset>& asset);
  void ReleaseAssetBgm(const AssetRef<Asset>& asset) { ReleaseAsset(asset); }
  // Ignores an asset that was not loaded through the cache.
  void ReleaseCachedAsset(const AssetRef<Asset>& asset);
  // Releases all cached assets and packs, whatever their reference counts. Called when the home or a battle ends.
  void ReleaseCachedAssets();

  // Decimated character meshes, by a text that tells their parts and quality: characters that look the same share one,
  // also after a respawn. Empty if there is none. The battle clears them when it ends.
  AssetRef<Mesh> FindCombinedMesh(std::string_view key) const;
  void KeepCombinedMesh(const std::string& key, AssetRef<Mesh> mesh);
  void ClearCharacterCombinedCache() { characterCombinedSharedMeshes.clear(); }

  // Preload packs. While a pack is held, GetAsset finds every asset on its list. Each load returns whether the pack is
  // usable.

  // These two share one pack: it holds the list that was asked for first.
  Task<bool> LoadCommonAssetsForHome();
  Task<bool> LoadCommonAssetsForBattle();
  Task<bool> LoadResourcesForGachaBullet();
  // With the home pack of that gang, which the release leaves held.
  Task<bool> LoadResourcesForGachaGang(int32_t gangId);
  // These two also share one pack for each gang.
  Task<bool> LoadGangResourcesForHome(Game::CharacterId id);
  Task<bool> LoadGangResourcesForBattle(Game::Character gang, bool includeGangSkillCameraPrefab);
  Task<bool> LoadEnemyResources(int32_t enemyTypeIndex, bool isDrone, EnemyAssetPaths paths);

  void ReleaseGachaBulletResource() { ReleaseSlot(cachedGachaBulletAssets); }
  void ReleaseGachaGangResource() { ReleaseSlot(cachedGachaGangAssets); }
  void ReleaseGangResources(const Game::Character& gang);
  void ReleaseEnemyResources(int32_t enemyTypeIndex);

 private:
  enum class Shelf { None, Assets, Music };
  struct Request {
    std::string path;
    std::string kind;
    Shelf shelf;
    bool countsUp = true;
    bool (*fits)(const Asset&) = nullptr;
  };
  // An asset that was loaded with the cache. It stands for one load from the group.
  struct Entry {
    AssetRef<Asset> asset;
    std::string path;
    int count = 0;
  };
  struct PackRef;
  using Pack = std::shared_ptr<PackRef>;
  using MakeList = std::function<PreloadList()>;

  void OnDestroy() override { ReleaseCachedAssets(); }

  template <class T>
  Task<AssetRef<T>> LoadAs(Request request) {
    request.fits = [](const Asset& asset) {
      return dynamic_cast<const T*>(&asset) || (std::same_as<T, Sprite> && IsTexture(asset));
    };
    return OnSuccess(Load(std::move(request)), &Convert<T>);
  }
  template <class T>
  static AssetRef<T> Convert(const AssetRef<Asset>& asset) {
    return (std::same_as<T, Sprite> ? AsSprite(asset) : asset).template As<T>();
  }
  static bool IsTexture(const Asset& asset);
  // Returns the sprite of a texture, and any other asset as it is.
  static AssetRef<Asset> AsSprite(const AssetRef<Asset>& asset);
  Task<AssetRef<Asset>> Load(Request request);
  Task<AssetRef<Asset>> LoadFromGroup(Request request);
  AssetRef<Asset> Cached(Shelf shelf, std::string_view path) const;
  AssetRef<Asset> Hit(const AssetRef<Asset>& cached, const Request& request);
  void Keep(const AssetRef<Asset>& asset, const Request& request);

  Task<bool> Acquire(Pack& pack, MakeList makeList);
  Task<bool> AcquireSlot(Pack ResourceManager::* slot, MakeList makeList);
  Task<> Fill(Pack pack, MakeList makeList);
  Task<> RunStep(Pack pack, PreloadStep step);
  void ReleaseSlot(Pack& slot);
  Task<> ReleasePackRef(Pack pack);
  void GiveBack(PackRef& pack);

  bool ready = false;
  TextMap<AssetRef<Asset>> cachedAssets;  // also the members of directories, which have no entry
  TextMap<AssetRef<Asset>> cachedAssetsBgm;
  std::unordered_map<const Asset*, Entry> cachedAssetsRef;
  TextMap<Task<AssetRef<Asset>>> loadingTasks;
  TextMap<AssetRef<Template>> preloadUIPrefabs;
  TextMap<AssetRef<Mesh>> characterCombinedSharedMeshes;

  Pack cachedCommonAssets;
  Pack cachedGachaBulletAssets;
  Pack cachedGachaGangAssets;
  std::map<Game::CharacterId, Pack> cachedGangAssetsRef;
  std::map<int32_t, Pack> cachedEnemyAssets;
};

}  // namespace Qel
