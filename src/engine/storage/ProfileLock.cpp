#include "engine/storage/ProfileLock.h"

#include <filesystem>
#include <system_error>

#include <fcntl.h>
#include <fnmatch.h>
#include <sys/file.h>
#include <unistd.h>

#include "engine/storage/Folders.h"

namespace Qel {
namespace {

// ReplaceFile writes into these, and renames them when they are complete.
void RemoveDrafts(const std::filesystem::path& folder) {
  std::error_code error;
  for (std::filesystem::recursive_directory_iterator entry(folder, error), end; entry != end; entry.increment(error)) {
    if (fnmatch("*.new-??????", entry->path().filename().c_str(), 0) == 0) unlink(entry->path().c_str());
  }
}

}  // namespace

ProfileLock::ProfileLock() {
  std::filesystem::create_directories(Folders::Data());
  const std::filesystem::path path = Folders::Data() / "lock";
  file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR);
  if (file < 0) throw std::system_error(errno, std::generic_category(), "can't open " + path.string());
  // A file system without locks must not keep the player out.
  isHeld = flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
  if (!isHeld) return;
  RemoveDrafts(Folders::Data());
  RemoveDrafts(Folders::Cache());
}

ProfileLock::~ProfileLock() { close(file); }

}  // namespace Qel
