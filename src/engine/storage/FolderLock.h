#pragma once

#include <filesystem>

namespace Qel {

// Holds a folder for one process at a time; the others wait. Makes the folder if there is none.
class FolderLock {
 public:
  explicit FolderLock(const std::filesystem::path& folder);
  ~FolderLock();
  FolderLock(const FolderLock&) = delete;
  FolderLock& operator=(const FolderLock&) = delete;

 private:
  int file = -1;
};

}  // namespace Qel
