/*
 * Maps a file for reading, and keeps the mapping until the object goes.
 */
#include "engine/storage/MappedFile.h"

#include <system_error>

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/base/Finally.h"

namespace Qel {

MappedFile::MappedFile(const std::filesystem::path& path) {
  const auto failure = [&] { return std::system_error(errno, std::generic_category(), "can't map " + path.string()); };
  const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) throw failure();
  // The mapping stays valid after the file is closed.
  const Finally closing([file] { close(file); });

  struct stat status{};
  if (fstat(file, &status) != 0) throw failure();
  // mmap refuses a length of 0. `memory` stays null, so Content is empty and the destructor unmaps
  // nothing.
  if (status.st_size == 0) return;
  size = status.st_size;
  memory = mmap(nullptr, size, PROT_READ, MAP_PRIVATE | MAP_POPULATE, file, 0);
  if (memory == MAP_FAILED) throw failure();
}

MappedFile::~MappedFile() {
  if (memory) munmap(memory, size);
}

}  // namespace Qel
