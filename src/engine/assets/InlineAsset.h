#pragma once

#include "engine/assets/AssetReader.h"
#include "engine/fields/Fields.h"

// Clips, volume profiles and the like: a T with `static AssetRef<T> FromJson(const Json&, FieldReader&)`.
namespace Qel {

// The FieldKind of such an asset. It is written as "@folder/name.extension", or in place, as its file would be.
template <class T>
struct InlineAssetKind {
  static void Read(AssetRef<T>& field, const Json& json, FieldReader& reader) {
    if (json.IsObject()) {
      field = T::FromJson(json, reader);
      return;
    }
    const AssetRef<Asset> asset = json.IsNull() ? nullptr : reader.AssetNamed(json);
    if (asset && !asset.As<T>()) throw JsonError(asset->Path() + " is no " + TypeName(typeid(T)));
    field = asset.As<T>();
  }
  static Json Write(const AssetRef<T>& field, const FieldWriter& writer) {
    return FieldKind<AssetRef<Asset>>::Write(field, writer);
  }
};

template <class T>
AssetDraft DecodeInlineAsset(const AssetData& data) {
  return DraftFromJson(data, [](const Json& json, const std::string& path, const FieldReader::AssetFinder& needed) {
    FieldReader reader(path, needed);
    return AssetRef<Asset>(T::FromJson(json, reader));
  });
}

}  // namespace Qel
