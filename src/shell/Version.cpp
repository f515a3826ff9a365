/*
 * Tells which program is running: the release is compiled in, while the build is read from a text
 * resource.
 */
#include "shell/Version.h"

#include "assets/Resources.h"
#include "engine/assets/AssetReader.h"

namespace Qel {

std::string_view AppVersion() { return QEL_APP_VERSION; }

Task<std::string> LoadBuildVersion() {
  constexpr size_t Longest = 16;
  const AssetRef<TextAsset> version = co_await Resources::LoadAsync<TextAsset>("Build/version");
  // substr returns a shorter text whole.
  co_return version ? std::string(version->Text().substr(0, Longest)) : std::string();
}

}  // namespace Qel
