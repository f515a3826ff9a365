#pragma once

#include "engine/fields/Fields.h"

namespace Qel {

// Nothing for a key that is missing or empty, and, with a line in the log, for a text that is no JSON.
std::optional<Json> ReadFromPreferences(std::string_view key);
// Starts the write to the disk at once; a failure is logged.
void WriteToPreferences(std::string_view key, const Json& json);

// `defaults`, with what the preferences hold under `key` on top; all of `defaults` if that can't be understood.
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
