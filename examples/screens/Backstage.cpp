/*
 * Builds a small content folder, packs it, serves it from this process and points the client's
 * network settings at that server; the destructor removes the folder again. The copies must be
 * complete before Pack runs, as it fills the folder that the server hands out.
 */
#include "examples/screens/Backstage.h"

#include <fmt/format.h>
#include <unistd.h>

#include "assets/Assets.h"
#include "online/net/HomeRequest.h"
#include "online/net/NetworkConfig.h"
#include "tools/pack/Packer.h"

namespace Qel {

namespace fs = std::filesystem;

// The process number keeps two runs at once out of each other's files. The server's path is made
// from folder, so folder must stay declared before server.
Backstage::Backstage()
    : folder(fs::temp_directory_path() / fmt::format("jyrn-screens-{}", getpid())),
      server({.content = folder / "packed"}) {
  const PackOptions packing{.content = folder / "content", .output = folder / "packed"};
  const fs::path served = QEL_CONTENT_FOLDER "/served";
  fs::create_directories(packing.content / "served/default/UI");
  fs::copy(served / "groups.json", packing.content / "served");
  fs::copy(served / "default/UI/Icon", packing.content / "served/default/UI/Icon");
  fs::create_directories(packing.content / "served/web");
  for (const char* page : {"rules", "guide"}) fs::copy(served / "web" / page, packing.content / "served/web");
  Pack(packing);

  NetworkConfig::I()->OverrideStagingHost(server.Address(), {});
  NetworkConfig::I()->SetWebViewURI("http://" + server.Address() + "/");
  HomeRequest::I()->Init();
  Assets::UseServer("http://" + server.Address(), packing.catalogKey);
}

Backstage::~Backstage() {
  // A file that can't be removed must not throw out of a destructor.
  std::error_code ignored;
  fs::remove_all(folder, ignored);
}

}  // namespace Qel
