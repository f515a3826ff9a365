#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "assets/groups/AssetProgress.h"
#include "assets/groups/BundleStore.h"

namespace Qel {

// Fetches a group's predownload set into the cache, and remembers in a file for which catalogue that is complete.
// The group's provider owns it, and sees to it that the catalogue is current.
class Predownload : public Object {
 public:
  Predownload(Ref<BundleStore> store, std::filesystem::path recordFile)
      : store(store), recordFile(std::move(recordFile)) {}

  Task<int64_t> MissingBytes();
  Task<> Run(OnDownloadProgress onProgress);
  void ClearRecord();

 private:
  Task<bool> IsComplete();
  Task<> SaveRecord(std::string catalogHash);

  const Ref<BundleStore> store;
  const std::filesystem::path recordFile;
  std::optional<std::string> record;  // nothing until the file is read
};

}  // namespace Qel
