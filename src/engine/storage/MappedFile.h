#pragma once

#include <filesystem>

#include "engine/base/Bytes.h"

namespace Qel {

// A memory-mapped file. While it is mapped, the file may be replaced or removed, but not truncated.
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
