#pragma once

#include "engine/fields/Fields.h"

namespace Qel {

// Returns nothing if the key is missing or empty, or if its text is not valid JSON; the latter is logged.
std::optional<Json> ReadFromPreferences(std::string_view key);
// Starts the write to the disk at once; a failure is logged.
void WriteToPreferences(std::string_view key, const Json& json);

// Returns `defaults`, overwritten with the fields stored under `key`. If those can't be read, it returns `defaults`.
template <Record T>
T LoadFromPreferences(std::string_view key, const T& defaults) {
  const std::optional<Json> json = ReadFromPreferences(key);
  T record = defaults;
  return json && FromJson(*json, record, std::string(key)) ? record : defaults;
}

// The base of a small record that a screen keeps between runs, unencrypted, in the preferences:
//
//   struct VipStatusSaveData : LocalSaveData<VipStatusSaveData> {
//     static constexpr std::string_view SaveDataKey = "VipStatusSaveData";
//     void Fields(FieldVisitor& f);
//   };
//   auto status = VipStatusSaveData::Load();
template <class T>
struct LocalSaveData {
  static T Load() { return LoadFromPreferences(T::SaveDataKey, T{}); }
  void Save() const { WriteToPreferences(T::SaveDataKey, ToJson(static_cast<const T&>(*this))); }
};

}  // namespace Qel
