/*
 * Loads assets by path and shares one object per path until it dies or Forget drops its entry. A
 * load looks in loaded, then joins or starts an entry in loading. Read fetches the bytes, decodes
 * them in a job, loads what the draft needs and lets Finish make the asset. ReadNow takes the same
 * steps synchronously, by recursion.
 */
#include "engine/assets/AssetStore.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/TypeName.h"
#include "engine/task/Combine.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

// Returns the reader's placeholder for a broken asset, or throws if there is none.
AssetRef<Asset> PlaceholderOrThrow(const std::string& path, std::string_view reason) {
  const std::string message = fmt::format("{}: {}", path, reason);
  const AssetReader* reader = AssetReader::For(path);
  if (!reader || !reader->placeholder) throw AssetError(message);
  Log::Error("{}", message);
  return reader->placeholder();
}

}  // namespace

AssetStore::InMemory::InMemory(AssetStore& store, std::string path, Asset& asset)
    : store(store), path(std::move(path)), asset(&asset) {
  Watch(asset);
}

// Erasing the entry destroys this very callback, so nothing may touch its members afterwards.
void AssetStore::InMemory::OnWatchedDestroyed() { store.loaded.erase(store.loaded.find(path)); }

void AssetStore::Forget(const std::function<bool(const std::string&)>& hasChanged) {
  // An empty function means that every path is affected.
  const auto isAffected = [&](const auto& entry) { return !hasChanged || hasChanged(entry.first); };
  std::erase_if(loaded, isAffected);
  // A load in progress can't be dropped, as others wait for it. It is marked instead, and Read
  // starts again when it sees the mark. An earlier mark is kept.
  for (auto& entry : loading) entry.second.outdated |= isAffected(entry);
}

Task<AssetRef<Asset>> AssetStore::LoadAny(std::string path, std::string neededBy) {
  // neededBy is the asset of this store whose load asks for this one, or empty for a request from
  // outside, which finds no entry below.
  if (AssetRef<Asset> asset = Loaded(path)) co_return asset;
  if (const auto needing = loading.find(neededBy); needing != loading.end()) {
    // Two loads that wait for each other would never end. If "a" already waits for "b" and "b" now
    // asks for "a", WaitsFor("a", "b") is true, and the request fails instead.
    if (WaitsFor(path, neededBy)) ThrowCycle(path);
    needing->second.waitsFor.push_back(path);
  }
  // The entry must exist before Read runs, because the loads of its needs look it up to record
  // what it waits for.
  const auto [entry, isNew] = loading.try_emplace(path);
  Task<AssetRef<Asset>> task = isNew ? Read(path).EndWith(this) : entry->second.task;
  // If Read has already ended, it has erased its entry, and loading[path] would create one that
  // nothing removes. The path is looked up again because Read may have changed the map.
  if (isNew && !task.IsDone()) loading[path].task = task;
  co_return co_await task;
}

Task<AssetRef<Asset>> AssetStore::Read(std::string path) {
  // This runs after a failure too, so that a later request starts a new load instead of joining
  // the failed one.
  const Finally ended([&] { loading.erase(path); });
  for (;;) {
    std::shared_ptr<const AssetDraft> draft;  // a job's result is copied, and a draft may hold a whole picture
    if (path.ends_with('/')) {
      draft = std::make_shared<AssetDraft>(FolderDraft(path));
    } else {
      AssetData data = co_await Fetch(path);
      draft = co_await RunJob([data = std::move(data)] { return std::make_shared<const AssetDraft>(Decode(data)); });
    }
    const TextMap<AssetRef<Asset>> needed = co_await LoadNeeds(path, draft->needs);
    // Clears the mark of Forget while testing it. If it was set, the bytes or needs may be old, so
    // the loop reads them again.
    if (!std::exchange(loading[path].outdated, false)) co_return Finish(path, *draft, needed);
  }
}

Task<TextMap<AssetRef<Asset>>> AssetStore::LoadNeeds(std::string path, std::vector<std::string> needs) {
  std::vector<Task<Outcome<AssetRef<Asset>>>> loads;
  for (const std::string& need : needs) {
    AssetStore& store = StoreOf(need);
    // All loads are requested before the first is awaited. Another store gets no neededBy, because
    // this path has no entry in its loading map.
    loads.push_back(Try(store.LoadAny(need, &store == this ? path : "")));
  }
  const auto outcomes = co_await All(std::move(loads));

  TextMap<AssetRef<Asset>> needed;
  for (size_t i = 0; i < outcomes.size(); ++i) {
    if (outcomes[i]) {
      needed[needs[i]] = *outcomes[i].value;
    } else if (outcomes[i].FailedWith<AssetError>()) {
      Log::Failure(path, outcomes[i].failure);
    } else {
      std::rethrow_exception(outcomes[i].failure);  // the transfer failed, not the asset: a retry may succeed
    }
  }
  co_return needed;
}

AssetRef<Asset> AssetStore::ReadNow(const std::string& path, const DataReader& read) {
  if (AssetRef<Asset> asset = Loaded(path)) return asset;
  // beingReadNow is the stack of the calls in progress. If "a" needs "b" and "b" needs "a", the
  // inner read of "a" throws, the read of "b" logs it and leaves that reference empty, and both
  // assets are still made.
  if (std::ranges::count(beingReadNow, path) > 0) ThrowCycle(path);
  beingReadNow.push_back(path);
  const Finally ended([this] { beingReadNow.pop_back(); });

  AssetDraft draft;
  if (path.ends_with('/')) {
    draft = FolderDraft(path);
  } else if (const std::optional<AssetData> data = read(path)) {
    draft = Decode(*data);
  } else {
    return nullptr;
  }
  TextMap<AssetRef<Asset>> needed;
  for (const std::string& need : draft.needs) {
    try {
      needed[need] = ReadNow(need, read);
    } catch (const AssetError&) {
      Log::Failure(path);
    }
  }
  return Finish(path, draft, needed);
}

// Follows the waitsFor lists depth first. The recursion ends because LoadAny refuses a wait that
// would close a cycle.
bool AssetStore::WaitsFor(const std::string& waiting, const std::string& awaited) const {
  if (waiting == awaited) return true;
  const auto entry = loading.find(waiting);
  return entry != loading.end() &&
         std::ranges::any_of(entry->second.waitsFor, [&](const std::string& next) { return WaitsFor(next, awaited); });
}

AssetDraft AssetStore::Decode(const AssetData& data) {
  const AssetReader* reader = AssetReader::For(data.path);
  if (!reader) throw AssetError(data.path + ": nothing reads such a file");
  try {
    return reader->decode(data);
  } catch (const std::exception&) {
    // A placeholder is an Object, so the failure is dealt with on the main thread.
    return {.finish = [failure = std::current_exception()](const auto&) -> AssetRef<Asset> {
      std::rethrow_exception(failure);
    }};
  }
}

AssetRef<Asset> AssetStore::Finish(const std::string& path, const AssetDraft& draft,
                                   const TextMap<AssetRef<Asset>>& needed) {
  // While this load was waiting, ReadNow may have made the same asset. That one is returned, so
  // that the path keeps a single object.
  if (AssetRef<Asset> meanwhile = Loaded(path)) return meanwhile;
  AssetRef<Asset> asset;
  try {
    asset = draft.finish([&needed](std::string_view need) {
      const auto found = needed.find(need);
      return found == needed.end() ? nullptr : found->second;
    });
  } catch (const std::exception& error) {
    // A failure in Decode arrives here as well, since its draft throws the stored exception from
    // finish.
    asset = PlaceholderOrThrow(path, error.what());
  }
  if (asset->path.empty()) asset->path = path;
  loaded.try_emplace(path, *this, path, *asset);
  return asset;
}

AssetDraft AssetStore::FolderDraft(const std::string& folder) const {
  const std::vector<std::string> paths = List(folder);
  return {paths, [paths](const FieldReader::AssetFinder& needed) {
            const AssetRef<AssetFolder> made = MakeAsset<AssetFolder>();
            for (const std::string& path : paths) {
              // Members that failed to load are left out, and the others keep the order of List.
              if (AssetRef<Asset> asset = needed(path)) made->assets.push_back(std::move(asset));
            }
            return made;
          }};
}

void AssetStore::ThrowCycle(const std::string& path) { throw AssetError(path + ": it needs itself"); }

void AssetStore::ThrowWrongType(const Asset& asset, const std::type_info& expected) {
  throw AssetError(fmt::format("{}: a {} is no {}", asset.Path(), TypeName(typeid(asset)), TypeName(expected)));
}

size_t AssetStore::HoldCount() const {
  size_t count = 0;
  for (const auto& [path, entry] : loaded) count += entry.asset ? entry.asset->HoldCount() : 0;
  return count;
}

}  // namespace Qel
