/*
 * Takes an flock on a handle of the folder itself, waiting while another holder has it, and gives
 * it up by closing the handle.
 */
#include "engine/storage/FolderLock.h"

#include <system_error>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace Qel {

FolderLock::FolderLock(const std::filesystem::path& folder) {
  std::filesystem::create_directories(folder);
  file = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (file < 0) throw std::system_error(errno, std::generic_category(), "can't open " + folder.string());
  flock(file, LOCK_EX);
}

FolderLock::~FolderLock() { close(file); }

}  // namespace Qel
