#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Bytes.h"

namespace Qel {

// What catalogues and bundles put before the path of an asset: together they are its full name.
inline constexpr std::string_view BUNDLE_ASSET_UPPER_PATH = "Assets/Game/Bundle/Resources/";

// The files beside a group's bundles.
inline constexpr std::string_view CatalogFileName = "_catalog.cebin";
inline constexpr std::string_view CatalogHashFileName = "_catalog_hash.txt";

// A catalogue is damaged, or contradicts itself.
struct CatalogError : std::runtime_error {
  using runtime_error::runtime_error;
};

// One bundle, as the asset server describes it.
struct AssetCatalogEntry {
  std::string name;                       // of its file
  std::vector<std::string> assets;        // full names
  std::vector<std::string> dependencies;  // all other bundles that it needs, however indirectly
  uint32_t crc = 0;                       // of the file
  std::string hash;                       // its version: 128 bits, hexadecimal
  int64_t size = 0;
  bool encrypted = false;  // the file is a wrapper around the real bundle
  bool predownload = false;
  uint32_t originalCrc = 0;  // of the bundle inside the wrapper

  bool operator==(const AssetCatalogEntry&) const = default;
};

// The table of contents of one asset group.
struct AssetCatalog {
  // Decrypts, inflates and parses a catalogue file, and checks it. Throws CryptoError or CatalogError.
  static AssetCatalog FromFile(ByteView file, ByteView key);
  // The same catalogue and key give the same bytes.
  Bytes ToFile(ByteView key) const;

  // The bare record. Parse throws CatalogError.
  static AssetCatalog Parse(ByteView record);
  Bytes Serialize() const;

  // Throws CatalogError for a duplicate name or key, a dependency without an entry, or a name or version that can't be
  // used as a file name.
  void Check() const;

  std::vector<AssetCatalogEntry> entries;
  std::string assetEncryptionKey;

  bool operator==(const AssetCatalog&) const = default;
};

// Returns the key by which an asset is loaded: its full name, or for a scene its file name without the extension.
std::string_view AssetKey(std::string_view fullName);

}  // namespace Qel
