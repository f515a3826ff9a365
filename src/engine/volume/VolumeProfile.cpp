/*
 * Builds, copies and searches a list of volume components, keyed by the address of their class.
 * Reading from JSON and copying both go through FindOrAdd, which looks with Find first, so a class
 * that comes up twice still gets one entry.
 */
#include "engine/volume/VolumeProfile.h"

namespace Qel {
namespace {

const AssetReader profileReader(".volume", &DecodeInlineAsset<VolumeProfile>);

}  // namespace

AssetRef<VolumeProfile> VolumeProfile::FromJson(const Json& json, FieldReader& reader) {
  AssetRef<VolumeProfile> profile = MakeAsset<VolumeProfile>();
  for (const Json::Member& member : json.AsObject()) {
    reader.Within(member.name, [&] {
      reader.ReadRecord(AnyRecord(profile->FindOrAdd(VolumeComponentClass::Named(member.name))), member.value);
    });
  }
  return profile;
}

AssetRef<VolumeProfile> VolumeProfile::Copy() const {
  AssetRef<VolumeProfile> copy = MakeAsset<VolumeProfile>();
  for (const Entry& entry : entries) copy->FindOrAdd(*entry.kind).CopyFrom(*entry.component);
  return copy;
}

VolumeComponent* VolumeProfile::Find(const VolumeComponentClass& kind) const {
  // Compares addresses, not contents: the kind must be the very class object that the entry was
  // added with.
  const auto found = std::ranges::find(entries, &kind, &Entry::kind);
  return found == entries.end() ? nullptr : found->component.Get();
}

VolumeComponent& VolumeProfile::FindOrAdd(const VolumeComponentClass& kind) {
  if (VolumeComponent* present = Find(kind)) return *present;
  entries.push_back({&kind, kind.make()});
  return *entries.back().component;
}

}  // namespace Qel
