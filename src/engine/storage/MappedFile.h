#pragma once

#include <filesystem>

#include "engine/base/Bytes.h"

namespace Qel {

// A file that is read where the system keeps it. The file may be replaced or removed meanwhile, but not cut.
class MappedFile {
 public:
  // Throws std::system_error.
  explicit MappedFile(const std::filesystem::path& path);
  ~MappedFile();
  MappedFile(const MappedFile&) = delete;
  MappedFile& operator=(const MappedFile&) = delete;

  ByteView Content() const { return {static_cast<const uint8_t*>(memory), size}; }

 private:
  void* memory = nullptr;
  size_t size = 0;
};

}  // namespace Qel
