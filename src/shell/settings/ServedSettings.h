#pragma once

#include <string>
#include <typeindex>
#include <vector>

#include "assets/ResourceManager.h"
#include "engine/assets/Settings.h"

namespace Qel {

// One settings asset of the default group that the GameManager loads for the home and for each battle.
class ServedSettingsEntry {
 public:
  using Load = Task<AssetRef<Asset>> (*)(std::string path);

  ServedSettingsEntry(std::type_index type, std::string path, Load load);
  ~ServedSettingsEntry();
  ServedSettingsEntry(const ServedSettingsEntry&) = delete;
  ServedSettingsEntry& operator=(const ServedSettingsEntry&) = delete;

  // By path, so in the same order in every build.
  static const std::vector<const ServedSettingsEntry*>& All();

  const std::type_index type;
  const std::string path;
  const Load load;
};

// Makes T a settings class, and has GameManager::Settings<T> give the asset at `path`. One line in T's .cpp file:
//   const ServedSettings<WeaponSettings> served("Weapon/WeaponSettings");
template <class T>
class ServedSettings : RegisteredSettings<T>, ServedSettingsEntry {
 public:
  explicit ServedSettings(std::string path) : ServedSettingsEntry(typeid(T), std::move(path), &LoadUncached) {}

 private:
  static Task<AssetRef<Asset>> LoadUncached(std::string path) {
    co_return co_await ResourceManager::I()->LoadAsset<T>(std::move(path), "asset", /*enableCache=*/false);
  }
};

}  // namespace Qel
