/*
 * Loads and releases groups of assets as reference-counted packs. The public loads pick a slot or
 * a map entry and a list, Acquire creates the pack on first use and counts the caller, and Fill
 * runs all steps at once while every caller waits for the same task. A release lowers the count
 * and, at zero, waits for loading to end before GiveBack returns what the steps recorded. Packs
 * hold their assets weakly and rely on the counts in the cache to keep them.
 */
#include "assets/ResourceManager.h"
#include "assets/Resources.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/task/Combine.h"

namespace Qel {

// One preload pack: its reference count, and what it must release.
struct ResourceManager::PackRef {
  // One asset, or the group of a directory. The cache keeps it.
  struct Holding {
    Ref<Asset> asset;
    std::vector<std::string> memberPaths;
  };

  int count = 0;
  // Stays false until all steps have finished, and after a failure.
  bool result = false;
  Task<> loading;
  std::vector<Holding> holdings;
  // Lists just the templates that this pack added to preloadUIPrefabs.
  std::vector<std::string> templatePaths;
};

Task<bool> ResourceManager::LoadCommonAssetsForHome() {
  return AcquireSlot(&ResourceManager::cachedCommonAssets, &PreloadLists::HomeCommon);
}

Task<bool> ResourceManager::LoadCommonAssetsForBattle() {
  return AcquireSlot(&ResourceManager::cachedCommonAssets, &PreloadLists::BattleCommon);
}

Task<bool> ResourceManager::LoadResourcesForGachaBullet() {
  return AcquireSlot(&ResourceManager::cachedGachaBulletAssets, &PreloadLists::BulletGacha);
}

Task<bool> ResourceManager::LoadResourcesForGachaGang(int32_t gangId) {
  // Must be read before AcquireSlot, which fills the slot. Later callers then don't take another
  // reference on the gang's home pack.
  const bool isFirst = !cachedGachaGangAssets;
  const bool result = co_await AcquireSlot(&ResourceManager::cachedGachaGangAssets, &PreloadLists::GangGacha);
  if (result && isFirst && gangId >= 1) co_await LoadGangResourcesForHome(static_cast<Game::CharacterId>(gangId));
  co_return result;
}

Task<bool> ResourceManager::LoadGangResourcesForHome(Game::CharacterId id) {
  // The subscript creates an empty pack for a new id, and Acquire fills it in place. The list is
  // made later, inside Fill, so an unknown id gives a false result and not an exception.
  return Acquire(cachedGangAssetsRef[id], [id] { return PreloadLists::GangForHome(id); });
}

Task<bool> ResourceManager::LoadGangResourcesForBattle(Game::Character gang, bool includeGangSkillCameraPrefab) {
  return Acquire(cachedGangAssetsRef[gang.characterId],
                 [=] { return PreloadLists::GangForBattle(gang, includeGangSkillCameraPrefab); });
}

Task<bool> ResourceManager::LoadEnemyResources(int32_t enemyTypeIndex, bool isDrone, EnemyAssetPaths paths) {
  return Acquire(cachedEnemyAssets[enemyTypeIndex], [=] { return PreloadLists::Enemy(paths, isDrone); });
}

// This is no coroutine, so the caller is counted before the call returns and `pack` isn't used
// after a wait. Two quick calls give one pack with a count of 2, and both wait for its `loading`.
Task<bool> ResourceManager::Acquire(Pack& pack, MakeList makeList) {
  if (!pack) {
    pack = std::make_shared<PackRef>();
    pack->loading = Fill(pack, std::move(makeList)).EndWith(this);
  }
  ++pack->count;
  // The pack is a parameter and not a capture, because the coroutine's frame keeps its parameters
  // while the lambda itself is gone after this statement. It also keeps the pack alive if its slot
  // is emptied meanwhile.
  return [](Pack held) -> Task<bool> {
    co_await held->loading;
    co_return held->result;
  }(pack);
}

// Unlike a gang's or an enemy's pack, a slot's pack is loaded again after a failure.
Task<bool> ResourceManager::AcquireSlot(Pack ResourceManager::* slot, MakeList makeList) {
  const Task<bool> acquiring = Acquire(this->*slot, std::move(makeList));
  // Read after Acquire, which may have just created the pack.
  const Pack pack = this->*slot;
  const bool result = co_await acquiring;
  // During the wait the slot may have been released or filled with a newer pack, which must not be
  // cleared.
  if (!result && this->*slot == pack) this->*slot = nullptr;
  co_return result;
}

Task<> ResourceManager::Fill(Pack pack, MakeList makeList) {
  const Pack filled = std::move(pack);  // a parameter would live as long as the task, which the pack owns
  try {
    // Start all steps together: even a small step takes some frames, and a battle has thirty.
    std::vector<Task<>> steps;
    // The list is made inside the try, so a throw from the roster also ends as a failed pack.
    for (const PreloadStep& step : makeList()) {
      const bool isUnheard = Application::I()->isServer && step.path.starts_with("Sound/");
      if (!isUnheard) steps.push_back(RunStep(filled, step));
    }
    // An asset that is missing comes back as null and doesn't throw, so the pack still counts as
    // usable.
    co_await All(std::move(steps));
    filled->result = true;
  } catch (const std::exception& error) {
    Log::Warning("a preload pack could not be loaded: {}", error.what());
    // Releases what the steps have recorded so far. GiveBack empties the lists, so the later
    // release of this pack doesn't return them twice.
    GiveBack(*filled);
  }
}

Task<> ResourceManager::RunStep(Pack pack, PreloadStep step) {
  if (step.source == PreloadStep::Source::Directory) {
    Directory directory = co_await LoadAssetsInDir(step.path);
    pack->holdings.push_back({directory.group.Get(), std::move(directory.paths)});
  } else if (step.source == PreloadStep::Source::Single) {
    const AssetRef<Asset> asset = co_await LoadAsset<Asset>(step.path, step.kind, /*enableCache=*/true);
    pack->holdings.push_back({asset.Get()});
  } else {
    const AssetRef<Template> prefab = co_await Resources::LoadAsync<Template>(step.path);
    // If another pack has already added the template, this one doesn't record it and so won't
    // erase it.
    if (prefab && preloadUIPrefabs.emplace(step.path, prefab).second) pack->templatePaths.push_back(step.path);
  }
}

// The slot is emptied at once, so a load that follows starts a new pack and doesn't wait for this
// release.
void ResourceManager::ReleaseSlot(Pack& slot) { ReleasePackRef(std::exchange(slot, nullptr)).Ignore(); }

void ResourceManager::ReleaseGangResources(const Game::Character& gang) {
  const auto found = cachedGangAssetsRef.find(gang.characterId);
  // The pack stays in the map until its release is complete, so a load in the meantime finds it
  // and raises its count again.
  if (found != cachedGangAssetsRef.end()) ReleasePackRef(found->second).Ignore();
}

void ResourceManager::ReleaseEnemyResources(int32_t enemyTypeIndex) {
  const auto found = cachedEnemyAssets.find(enemyTypeIndex);
  if (found != cachedEnemyAssets.end()) ReleasePackRef(found->second).Ignore();
}

Task<> ResourceManager::ReleasePackRef(Pack pack) {
  // An empty slot passes null and ends here. Otherwise just the release that brings the count to
  // exactly 0 goes on.
  if (!pack || --pack->count != 0) co_return;
  // Running steps still add to `holdings`, so giving back earlier would miss their assets.
  co_await pack->loading;
  if (pack->count > 0) co_return;  // acquired again meanwhile
  GiveBack(*pack);
  // Compares packs and not keys, since the key may belong to a newer pack by now. A slot's pack is
  // in neither map, so nothing is erased for it.
  const auto isThisPack = [&](const auto& entry) { return entry.second == pack; };
  std::erase_if(cachedGangAssetsRef, isThisPack);
  std::erase_if(cachedEnemyAssets, isThisPack);
}

void ResourceManager::GiveBack(PackRef& pack) {
  for (const auto& [asset, memberPaths] : std::exchange(pack.holdings, {})) {
    ReleaseCachedAsset(AssetRef<Asset>(asset.Get()));
    // With two drone packs the group's count is 2: the first release leaves 1 and its members
    // cached, and the second removes the group and then the members.
    if (cachedAssetsRef.contains(asset.Get())) continue;  // another pack has the same directory, as all drones do
    for (const std::string& path : memberPaths) cachedAssets.erase(path);
  }
  for (const std::string& path : std::exchange(pack.templatePaths, {})) preloadUIPrefabs.erase(path);
}

}  // namespace Qel
