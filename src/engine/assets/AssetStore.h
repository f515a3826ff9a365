#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/assets/AssetReader.h"
#include "engine/base/Hash.h"
#include "engine/task/Task.h"

namespace Qel {

// Loads assets by path, with their dependencies. A subclass supplies the bytes, and an AssetReader decodes them. While
// an asset is referenced, every load of its path returns that same object.
class AssetStore : public Object {
 public:
  // Reads and decodes on the thread pool. Fails with AssetError if the asset is missing, broken or not a T, and passes
  // on any error of Fetch.
  template <class T = Asset>
  Task<AssetRef<T>> Load(std::string path) {
    const AssetRef<Asset> asset = co_await LoadAny(std::move(path), {});
    co_return Expect<T>(asset);
  }

  // Never loads: empty unless the asset is in memory and a T.
  template <class T = Asset>
  AssetRef<T> Loaded(std::string_view path) const {
    const auto found = loaded.find(path);
    return found == loaded.end() ? nullptr : AssetRef<T>(dynamic_cast<T*>(found->second.asset.Get()));
  }

  // Drops the cached entries of all paths, or of the changed ones, so that later loads and loads in progress read them
  // again. Assets in use are not affected.
  void Forget(const std::function<bool(const std::string&)>& hasChanged = {});
  // The sum of the holds on all its assets that are in memory: for finding leaks.
  size_t HoldCount() const;

 protected:
  virtual Task<AssetData> Fetch(std::string path) = 0;
  // The paths of the assets directly in `folder`, which ends in '/', sorted.
  virtual std::vector<std::string> List(const std::string& folder) const = 0;
  // Returns the store from which a dependency of this store's assets is loaded.
  virtual AssetStore& StoreOf(const std::string&) { return *this; }

  // Loads synchronously, for a store that can read its bytes at once. The result is empty if `read` finds no data.
  using DataReader = std::function<std::optional<AssetData>(const std::string& path)>;
  AssetRef<Asset> ReadNow(const std::string& path, const DataReader& read);

  template <class T>
  static AssetRef<T> Expect(const AssetRef<Asset>& asset) {
    if (!asset.As<T>()) ThrowWrongType(*asset, typeid(T));
    return asset.As<T>();
  }

 private:
  // The entry of a loaded asset. It removes itself from the store's list when the asset is destroyed.
  struct InMemory final : DestroyCallback {
    InMemory(AssetStore& store, std::string path, Asset& asset);
    void OnWatchedDestroyed() override;

    AssetStore& store;
    const std::string path;
    const Ref<Asset> asset;
  };

  // A load in progress. All requests for the same path share it.
  struct Loading {
    Task<AssetRef<Asset>> task;
    std::vector<std::string> waitsFor;
    bool outdated = false;
  };

  Task<AssetRef<Asset>> LoadAny(std::string path, std::string neededBy);
  Task<AssetRef<Asset>> Read(std::string path);
  Task<TextMap<AssetRef<Asset>>> LoadNeeds(std::string path, std::vector<std::string> needs);
  // Both throw AssetError; Decode may run on any thread.
  static AssetDraft Decode(const AssetData& data);
  AssetRef<Asset> Finish(const std::string& path, const AssetDraft& draft, const TextMap<AssetRef<Asset>>& needed);
  AssetDraft FolderDraft(const std::string& folder) const;
  bool WaitsFor(const std::string& waiting, const std::string& awaited) const;
  [[noreturn]] static void ThrowCycle(const std::string& path);
  [[noreturn]] static void ThrowWrongType(const Asset& asset, const std::type_info& expected);

  TextMap<InMemory> loaded;
  TextMap<Loading> loading;
  std::vector<std::string> beingReadNow;
};

}  // namespace Qel
