#pragma once

#include <string>
#include <vector>

#include "assets/Assets.h"
#include "engine/assets/AssetReader.h"
#include "engine/bundle/AssetCatalog.h"
#include "tests/support/EngineTest.h"
#include "tools/homeserver/HomeServer.h"
#include "tools/pack/Packer.h"

namespace Qel {

// A content tree of the test's own, the real packer, and the real local server on what that makes.
class ServedTest : public EngineTest {
 protected:
  using Fault = HomeServer::Fault;

  ServedTest();

  // Below content/served; a client sees it after Publish.
  void Write(const std::string& path, std::string_view text) { folder.Write("content/served/" + path, text); }
  void Publish() { Pack(packing); }
  void Connect() { Assets::UseServer("http://" + server.Address(), packing.catalogKey); }

  template <class T = TextAsset>
  Task<AssetRef<T>> StartLoad(const std::string& path) {
    return DefaultAssets::LoadAssetAsync<T>(std::string(BUNDLE_ASSET_UPPER_PATH) + path);
  }
  template <class T = TextAsset>
  AssetRef<T> Load(const std::string& path) {
    return Await(StartLoad<T>(path));
  }
  // What loading this path fails with.
  std::string FailureOf(const std::string& path);

  // How many the server has had since the last call.
  size_t TakeRequestCount();
  // Of the default group: a file of the server's, by the beginning of its name, and the files in the client's cache.
  std::filesystem::path ServedFile(std::string_view beginning) const;
  std::filesystem::path CacheFolder() const;
  std::vector<std::filesystem::path> CachedBundles();
  // How many bundle files of the cache are mapped.
  int OpenBundleCount();

  const PackOptions packing{.content = folder.path / "content", .output = folder.path / "packed"};
  HomeServer server{{.content = packing.output, .masterData = {}}};

 private:
  size_t requestsTaken = 0;
};

}  // namespace Qel
