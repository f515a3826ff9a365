#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Bytes.h"

namespace Qel {

// Thrown for data that is not a bundle, or not the expected one.
struct BundleError : std::runtime_error {
  using runtime_error::runtime_error;
};

// An open bundle: named assets that are read in place, from a mapped file or from memory. It is immutable, so any
// thread may read it. A view of an asset keeps the bundle alive. docs/content.md describes the layout.
class Bundle {
 public:
  using Shared = std::shared_ptr<const Bundle>;

  struct Item {
    std::string_view name;
    ByteView bytes;
  };

  // Returns the bytes of a bundle file that contains these assets.
  static Bytes Write(const std::map<std::string, Bytes>& assets);
  // A bundle whose one asset is `file`, encrypted.
  static Bytes Wrap(ByteView file, ByteView key);

  // Each throws BundleError unless the bytes have this CRC-32 and are well formed; Map also std::system_error, and
  // Unwrap CryptoError.
  static void Check(ByteView file, uint32_t crc) { Bundle(file, nullptr, crc); }
  static Shared FromBytes(Bytes file, uint32_t crc);
  static Shared Map(const std::filesystem::path& file, uint32_t crc);
  Shared Unwrap(ByteView key, uint32_t originalCrc) const;

  std::optional<ByteView> Find(std::string_view name) const;
  // Sorted by name.
  const std::vector<Item>& Items() const { return items; }

 private:
  Bundle(ByteView file, std::shared_ptr<const void> keeper, uint32_t crc);

  const std::shared_ptr<const void> keeper;
  std::vector<Item> items;
};

}  // namespace Qel
