#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "engine/base/Json.h"
#include "engine/object/Service.h"
#include "engine/task/Task.h"

namespace Qel {

// Small values that outlast a restart, in one file of the profile. Changes are written by Save, and at shutdown.
class Preferences : public Service<Preferences> {
 public:
  Preferences();

  bool Has(std::string_view key) const { return values.Find(key); }
  // Each returns `fallback` for a key that is missing or holds the other kind.
  std::string GetText(std::string_view key, std::string_view fallback = {}) const;
  int64_t GetInteger(std::string_view key, int64_t fallback = 0) const;

  void SetText(std::string_view key, std::string_view text) { Set(key, text); }
  void SetInteger(std::string_view key, int64_t number) { Set(key, number); }
  void Remove(std::string_view key);

  // Ends when all changes so far are on the disk.
  Task<> Save();

 private:
  void OnDestroy() override;
  void Set(std::string_view key, Json value);
  Task<> Write();

  const std::filesystem::path path;
  Json values = Json::Members();
  bool changed = false;
  bool unreadable = false;  // the file may still be valid, so it is not overwritten
  Task<> writing;
};

}  // namespace Qel
