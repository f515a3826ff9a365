/*
 * Reads .asset files by their "class" member. RegisterSettingsClass fills a map from class names
 * to functions, and MakeSettings picks one when the draft is finished.
 */
#include "engine/assets/Settings.h"

#include "engine/base/Hash.h"

namespace Qel {
namespace {

// Classes register from static objects in other source files, so the map must be created on first
// use.
TextMap<MakeFromJson>& SettingsClasses() {
  static TextMap<MakeFromJson> classes;
  return classes;
}

AssetRef<Asset> MakeSettings(const Json& json, const std::string& path, const FieldReader::AssetFinder& needed) {
  const std::string& name = json.At("class").AsText();
  const auto found = SettingsClasses().find(name);
  if (found == SettingsClasses().end()) throw JsonError("unknown class '" + name + "'");
  return found->second(json, path, needed);
}

const AssetReader reader(".asset", [](const AssetData& data) { return DraftFromJson(data, &MakeSettings); });

}  // namespace

void RegisterSettingsClass(std::string name, MakeFromJson make) { SettingsClasses().emplace(std::move(name), make); }

}  // namespace Qel
