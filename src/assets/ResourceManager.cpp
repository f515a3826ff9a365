/*
 * Loads assets through the default group, caches them by path and counts their users by asset. A
 * load first looks in the cache, then joins a running load of the same path, and otherwise starts
 * LoadFromGroup, which checks the type and lets Keep record the result. Releases go the other way:
 * a sprite is traced back to its texture, the count goes down, and at zero the asset leaves the
 * cache and its single load is given back to the group. Directory members are cached without a
 * count and depend on their group.
 */
#include "assets/ResourceManager.h"

#include "assets/Assets.h"
#include "engine/assets/AssetGroup.h"
#include "engine/base/Log.h"
#include "engine/bundle/AssetCatalog.h"
#include "engine/fields/Fields.h"
#include "engine/gpu/Mesh.h"
#include "engine/ui/graphics/Sprite.h"

namespace Qel {
namespace {

const Registered<ResourceManager> registered;

// The sprites that were made for textures. Each lives for as long as somebody holds it, and keeps its texture alive.
class TextureSprites : public Service<TextureSprites> {
 public:
  AssetRef<Asset> SpriteOf(const AssetRef<Texture>& texture) {
    // The map refers to sprites weakly, so an entry may outlive its sprite. The second test keeps
    // such an entry from being returned.
    if (const auto found = sprites.find(texture.Get()); found != sprites.end() && found->second) {
      return AssetRef<Asset>(found->second.Get());
    }
    // Drops the entries of dead sprites before adding one. A dead sprite no longer keeps its
    // texture alive, so its key may be a stale address.
    std::erase_if(sprites, [](const auto& entry) { return !entry.second; });
    const AssetRef<Asset> sprite = MakeAsset<Sprite>(texture);
    sprites[texture.Get()] = sprite.Get();
    return sprite;
  }

  // Returns the texture of one of these sprites, and any other asset as it is.
  AssetRef<Asset> SourceOf(const AssetRef<Asset>& asset) const {
    if (!asset.As<Sprite>()) return asset;
    // Searches by value, as the map is keyed by texture. A sprite that is an asset of its own
    // isn't found and is returned unchanged.
    const auto found = std::ranges::find(sprites, asset.Get(), [](const auto& entry) { return entry.second.Get(); });
    return found == sprites.end() ? asset : AssetRef<Asset>(found->first);
  }

 private:
  std::unordered_map<Asset*, Ref<Asset>> sprites;  // by texture
};

}  // namespace

// `fullName` must start with the bundle prefix, which is cut off by length and not checked. After
// it, "UI/icon.png" gives "UI/icon" and "png", and a name without a dot gives an empty kind.
ResourceManager::PathAndKind ResourceManager::ParseFullPath(std::string_view fullName) {
  const std::string_view file = fullName.substr(BUNDLE_ASSET_UPPER_PATH.size());
  const size_t dot = file.rfind('.');
  return {std::string(file.substr(0, dot)), std::string(dot == std::string_view::npos ? "" : file.substr(dot + 1))};
}

bool ResourceManager::IsTexture(const Asset& asset) { return dynamic_cast<const Texture*>(&asset); }

AssetRef<Asset> ResourceManager::AsSprite(const AssetRef<Asset>& asset) {
  const AssetRef<Texture> texture = asset.As<Texture>();
  return texture ? TextureSprites::I()->SpriteOf(texture) : asset;
}

AssetRef<Template> ResourceManager::GetPreLoadUIPrefab(std::string_view path) const {
  const auto found = preloadUIPrefabs.find(path);
  return found == preloadUIPrefabs.end() ? nullptr : found->second;
}

AssetRef<Asset> ResourceManager::Cached(Shelf shelf, std::string_view path) const {
  const auto& assets = shelf == Shelf::Music ? cachedAssetsBgm : cachedAssets;
  const auto found = assets.find(path);
  return found == assets.end() ? nullptr : found->second;
}

Task<AssetRef<Asset>> ResourceManager::Load(Request request) {
  const bool usesCache = request.shelf != Shelf::None;
  // Checks again after every wait. If the joined load put the asset in the cache, the next round
  // returns it with a reference for this caller; if it ended with null, this caller starts its own
  // load.
  while (usesCache) {
    if (const AssetRef<Asset> cached = Cached(request.shelf, request.path)) co_return Hit(cached, request);
    const auto running = loadingTasks.find(request.path);
    if (running == loadingTasks.end()) break;
    // This is outside the try below, so a failure of the joined load is thrown to this caller.
    co_await running->second;
  }

  Task<AssetRef<Asset>> loading = LoadFromGroup(request).EndWith(this);
  // A load that is already done has run its cleanup, so storing it now would leave an entry that
  // nobody erases, and later callers would keep joining it.
  if (usesCache && !loading.IsDone()) loadingTasks[request.path] = loading;
  try {
    co_return co_await std::move(loading);
  } catch (const std::exception& error) {
    Log::Warning("{}.{} could not be loaded: {}", request.path, request.kind, error.what());
    co_return nullptr;
  }
}

Task<AssetRef<Asset>> ResourceManager::LoadFromGroup(Request request) {
  // Erases the running task however this coroutine ends. On success Keep has run by then, so a
  // waiter that wakes up finds the asset in the cache.
  const Finally ended([&] {
    if (request.shelf != Shelf::None) loadingTasks.erase(request.path);
  });
  std::string fullName = fmt::format("{}{}.{}", BUNDLE_ASSET_UPPER_PATH, request.path, request.kind);
  const AssetRef<Asset> asset = co_await Assets::LoadAssetAsync(DefaultAssets::AssetProviderName, std::move(fullName));
  if (!asset) co_return nullptr;
  // The caller gets null and has nothing to release, so the load must be given back here.
  if (!request.fits(*asset)) {
    const Asset& other = *asset;
    Log::Warning("{} is a {}, which is not what was asked for", other.Path(), TypeName(typeid(other)));
    DefaultAssets::UnloadAsset(asset);
    co_return nullptr;
  }
  if (request.shelf != Shelf::None) Keep(asset, request);
  co_return asset;
}

// A request for the wrong type returns null and adds no reference, since its caller has nothing to release.
AssetRef<Asset> ResourceManager::Hit(const AssetRef<Asset>& cached, const Request& request) {
  if (!request.fits(*cached)) return nullptr;
  // A member of a directory has no entry, so a hit on it counts nothing. It stays cached for as
  // long as its group's pack does.
  const auto entry = cachedAssetsRef.find(cached.Get());
  if (request.countsUp && entry != cachedAssetsRef.end()) ++entry->second.count;
  return cached;
}

void ResourceManager::Keep(const AssetRef<Asset>& asset, const Request& request) {
  (request.shelf == Shelf::Music ? cachedAssetsBgm : cachedAssets)[request.path] = asset;
  // Entries are keyed by asset, so an asset that arrives again shares the old entry and its count,
  // and the entry keeps its first path.
  const auto [entry, isNew] = cachedAssetsRef.try_emplace(asset.Get(), asset, request.path);
  // Counts even if `countsUp` is false. GetOrLoadAsset's callers don't release, so this count
  // keeps the asset cached until ReleaseCachedAssets.
  ++entry->second.count;
  if (!isNew) DefaultAssets::UnloadAsset(asset);  // the entry already holds one load
}

Task<ResourceManager::Directory> ResourceManager::LoadAssetsInDir(std::string directoryPath) {
  const AssetRef<AssetGroup> group =
      co_await LoadAsset<AssetGroup>(directoryPath + "_group", "asset", /*enableCache=*/true);
  Directory directory{group};
  if (!group) co_return directory;
  for (const AssetRef<Asset>& member : group->assets) {
    // Members go into the cache without an entry in cachedAssetsRef. The recorded paths are what
    // GiveBack later uses to remove them.
    if (member) cachedAssets[directory.paths.emplace_back(directoryPath + member->Name())] = member;
  }
  co_return directory;
}

void ResourceManager::ReleaseAsset(const AssetRef<Asset>& released) {
  // Counts are kept for the texture, so a sprite must be traced back before the lookup.
  const AssetRef<Asset> asset = TextureSprites::I()->SourceOf(released);
  if (cachedAssetsRef.contains(asset.Get())) {
    ReleaseCachedAsset(asset);
  } else {
    DefaultAssets::UnloadAsset(asset);
  }
}

void ResourceManager::ReleaseCachedAsset(const AssetRef<Asset>& asset) {
  const auto found = cachedAssetsRef.find(TextureSprites::I()->SourceOf(asset).Get());
  // With a count of 2, the first release leaves 1 and returns; the second reaches 0 and goes on.
  if (found == cachedAssetsRef.end() || --found->second.count > 0) return;
  // Takes the entry out of the map but keeps it in a local, so the asset stays alive while the
  // caches are searched.
  const Entry entry = std::move(cachedAssetsRef.extract(found).mapped());
  for (auto* assets : {&cachedAssets, &cachedAssetsBgm}) {
    const auto cached = assets->find(entry.path);
    // The path may have been taken by another asset since, which must stay cached.
    if (cached != assets->end() && cached->second == entry.asset) assets->erase(cached);
  }
  DefaultAssets::UnloadAsset(entry.asset);
}

AssetRef<Mesh> ResourceManager::FindCombinedMesh(std::string_view key) const {
  const auto found = characterCombinedSharedMeshes.find(key);
  return found == characterCombinedSharedMeshes.end() ? nullptr : found->second;
}

void ResourceManager::KeepCombinedMesh(const std::string& key, AssetRef<Mesh> mesh) {
  characterCombinedSharedMeshes[key] = std::move(mesh);
}

void ResourceManager::ReleaseCachedAssets() {
  // The map is emptied before the loop, so whatever unloading sets off can't change the entries
  // being walked. An entry stands for one load, so it is unloaded once whatever its count.
  for (const auto& [asset, entry] : std::exchange(cachedAssetsRef, {})) DefaultAssets::UnloadAsset(entry.asset);
  cachedAssets.clear();
  cachedAssetsBgm.clear();
  preloadUIPrefabs.clear();
  // The packs are dropped without GiveBack, because the loads they held have just been released.
  cachedCommonAssets = cachedGachaBulletAssets = cachedGachaGangAssets = nullptr;
  cachedGangAssetsRef.clear();
  cachedEnemyAssets.clear();
}

}  // namespace Qel
