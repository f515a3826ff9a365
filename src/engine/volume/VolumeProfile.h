#pragma once

#include "engine/assets/InlineAsset.h"
#include "engine/volume/VolumeComponent.h"

namespace Qel {

// The settings of some effects, at most one of each class: a .volume file, or the same in place in a Volume.
//   {"Bloom": {"intensity": 0.8}, "Vignette": {"active": false, "intensity": 0.3}}
class VolumeProfile : public Asset {
 public:
  static AssetRef<VolumeProfile> FromJson(const Json& json, FieldReader& reader);
  AssetRef<VolumeProfile> Copy() const;

  // Empty if it has none.
  template <class T>
  Ref<T> Get() const {
    return static_cast<T*>(Find(VolumeComponentClass::Of<T>()));
  }
  template <class T>
  Ref<T> GetOrAdd() {
    return static_cast<T*>(&FindOrAdd(VolumeComponentClass::Of<T>()));
  }
  VolumeComponent* Find(const VolumeComponentClass& kind) const;
  VolumeComponent& FindOrAdd(const VolumeComponentClass& kind);

 private:
  struct Entry {
    const VolumeComponentClass* kind;
    Own<VolumeComponent> component;
  };

  std::vector<Entry> entries;
};

template <>
struct FieldKind<AssetRef<VolumeProfile>> : InlineAssetKind<VolumeProfile> {};

}  // namespace Qel
