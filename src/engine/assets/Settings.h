#pragma once

#include "engine/assets/AssetReader.h"
#include "engine/fields/Fields.h"

// Assets that are records: an Asset with a `Fields` function, and perhaps an `AfterRead()`, stored as JSON.
namespace Qel {

template <class T>
AssetRef<Asset> ReadRecordAsset(const Json& json, const std::string& path, const FieldReader::AssetFinder& needed) {
  AssetRef<T> asset = MakeAsset<T>();
  FieldReader(path, needed).ReadRecord(AnyRecord(*asset), json, {"class"});
  if constexpr (requires { asset->AfterRead(); }) asset->AfterRead();
  return asset;
}

// For a class with an extension of its own: `const AssetReader reader(".mat", &DecodeRecordAsset<Material>);`
template <class T>
AssetDraft DecodeRecordAsset(const AssetData& data) {
  return DraftFromJson(data, &ReadRecordAsset<T>);
}

void RegisterSettingsClass(std::string name, MakeFromJson make);

// Lets .asset files that say `"class": "T"` be loaded: `const RegisteredSettings<CameraSettings> registered;`
template <class T>
struct RegisteredSettings {
  RegisteredSettings() { RegisterSettingsClass(TypeName(typeid(T)), &ReadRecordAsset<T>); }
};

}  // namespace Qel
