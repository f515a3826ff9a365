#pragma once

#include <concepts>
#include <string>
#include <utility>

#include "engine/object/Ref.h"

namespace Qel {

// Shared data, such as a template, a texture, a sound or settings. It lives while an AssetRef refers to it.
class Asset : public Object {
 public:
  // Where it was loaded from, such as "UI/Kit/Button.prefab"; empty for one made in code.
  const std::string& Path() const { return path; }
  // The last part of the path, without its extension.
  std::string Name() const;
  std::string Describe() const override;
  // How many AssetRefs refer to it.
  int HoldCount() const { return users; }

 private:
  friend class AssetStore;
  template <class>
  friend class AssetRef;

  std::string path;
  int users = 0;
};

// A counted reference to an asset, from an AssetStore or from MakeAsset. It throws MissingObject when it is used
// empty. T may be incomplete where an AssetRef is only declared. Main thread only.
template <class T>
class AssetRef {
 public:
  AssetRef() = default;
  AssetRef(std::nullptr_t) {}
  // Adds a reference to an asset that is already referenced elsewhere.
  explicit AssetRef(T* shared) { Hold(shared); }
  AssetRef(const AssetRef& other) { Hold(other.asset); }
  template <class U>
    requires(!std::same_as<U, T> && std::derived_from<U, T>)
  AssetRef(const AssetRef<U>& other) {
    Hold(other.Get());
  }
  AssetRef(AssetRef&& other) noexcept : asset(std::exchange(other.asset, nullptr)) {}
  AssetRef& operator=(AssetRef other) noexcept {
    std::swap(asset, other.asset);
    return *this;
  }
  ~AssetRef() {
    if (asset && --asset->users == 0) Lifetime::End(*asset);
  }

  explicit operator bool() const { return asset; }
  T* Get() const { return static_cast<T*>(asset); }
  T& operator*() const { return *operator->(); }
  T* operator->() const {
    if (!asset) ThrowMissing(typeid(T));
    return Get();
  }

  // Empty if the asset is not a U.
  template <class U>
  AssetRef<U> As() const {
    return AssetRef<U>(dynamic_cast<U*>(asset));
  }

  bool operator==(const AssetRef&) const = default;

 private:
  void Hold(Asset* held) {
    asset = held;
    if (asset) ++asset->users;
  }

  Asset* asset = nullptr;
};

template <class T, class... Args>
AssetRef<T> MakeAsset(Args&&... args) {
  return AssetRef<T>(new T(std::forward<Args>(args)...));
}

}  // namespace Qel
