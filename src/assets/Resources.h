#pragma once

#include <string>

#include "engine/assets/BuiltinAssets.h"

// What is built into the program, by its path without the extension: "UI/Battle/UIFloatDamage", "Build/version".
namespace Qel::Resources {

// Empty if there is no such asset, or it is not a T. Fails for one that is broken.
template <class T>
Task<AssetRef<T>> LoadAsync(std::string path) {
  const std::optional<std::string> file = BuiltinAssets::I()->Resolve(path);
  if (!file) co_return nullptr;
  const AssetRef<Asset> asset = co_await BuiltinAssets::I()->Load(*file);
  co_return asset.As<T>();
}

// The same for a required asset. Fails with std::out_of_range if it is missing.
template <class T>
Task<AssetRef<T>> Require(std::string path) {
  const AssetRef<T> asset = co_await LoadAsync<T>(path);
  if (!asset) throw std::out_of_range(path + " is not built in");
  co_return asset;
}

}  // namespace Qel::Resources
