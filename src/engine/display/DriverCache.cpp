/*
 * Allocates the whole index file of Mesa's shader cache ahead of time, and turns the cache off
 * through the environment if that fails.
 */
#include "engine/display/DriverCache.h"

#include <cstdlib>
#include <filesystem>

#include <fcntl.h>
#include <unistd.h>

#include "engine/base/Log.h"
#include "engine/storage/Folders.h"

namespace Qel {
namespace {

constexpr off_t IndexSize = 8 + 65536 * 20;  // Mesa's: a counter, and the keys of the shaders

std::filesystem::path MesaFolder() {
  const char* chosen = std::getenv("MESA_SHADER_CACHE_DIR");
  // An empty variable counts as unset.
  return (chosen && *chosen ? chosen : Folders::UserCache()) / "mesa_shader_cache";
}

}  // namespace

void ReserveDriverCache() {
  const std::filesystem::path folder = MesaFolder();
  std::error_code error;
  // A failure here is not checked, since opening the file then fails too.
  std::filesystem::create_directories(folder, error);
  const int file = open((folder / "index").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
  // Allocating leaves the existing contents alone, so stored keys survive.
  const bool isReserved = file >= 0 && posix_fallocate(file, 0, IndexSize) == 0;
  if (file >= 0) close(file);
  if (isReserved) return;
  Log::Warning("{} can't be written, so the shaders are compiled anew at each start", folder.string());
  setenv("MESA_SHADER_CACHE_DISABLE", "true", /*overwrite=*/1);
}

}  // namespace Qel
