#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "engine/bundle/AssetCatalog.h"
#include "engine/task/Task.h"

namespace Qel {

// Keeps one group's catalogue current: asks the server for its hash, and takes the catalogue with that hash from
// memory, from the cache folder, or at last from the server. The group's provider owns it.
class CatalogInstance : public Object {
 public:
  struct Edition {
    std::string hash;  // of the encrypted file
    AssetCatalog catalog;
  };
  using Current = std::shared_ptr<const Edition>;

  // `uriPrefix` ends in '/'.
  CatalogInstance(std::string uriPrefix, Bytes key, std::filesystem::path cacheFolder)
      : uriPrefix(std::move(uriPrefix)), key(std::move(key)), cacheFolder(std::move(cacheFolder)) {}

  // Completes at once if the catalogue is ready. Concurrent calls share one preparation.
  Task<Current> Prepare();
  // The next Prepare asks the server for the hash again.
  void SetDirty() { isReady = false; }

 private:
  Task<Current> PrepareInternal();
  Task<Current> ReadCached(std::string hash);
  Task<Current> Download(std::string hash);

  const std::string uriPrefix;
  const Bytes key;
  const std::filesystem::path cacheFolder;

  bool isReady = false;
  Current current;
  Task<Current> prepareTask;
};

}  // namespace Qel
