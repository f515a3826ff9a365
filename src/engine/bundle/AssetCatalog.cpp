/*
 * Converts a catalogue between its encrypted file, its bare protobuf record and plain structs.
 * Reading decrypts, inflates, parses and then checks; writing goes the opposite way, without the
 * check. The check looks at each entry alone first, then at names and keys across all entries, and
 * last at the dependencies between them.
 */
#include "engine/bundle/AssetCatalog.h"

#include <algorithm>
#include <cctype>
#include <unordered_set>

#include <fmt/format.h>

#include "engine/bundle/AESStreamWrapper.h"
#include "engine/bundle/AssetCatalog.pb.h"
#include "engine/crypto/Deflate.h"
#include "engine/storage/Files.h"

namespace Qel {
namespace {

// Limits the inflated size, so that a small file can't fill the memory, and keeps the size of a
// record within an int for protobuf.
constexpr size_t LargestRecord = 64 << 20;
constexpr int64_t LargestBundle = int64_t{1} << 32;
constexpr size_t LongestHash = 32;

// A new field must be added both here and in ToRecord, or it is lost when a catalogue is read and
// written again.
AssetCatalogEntry FromRecord(const ::AssetManagement::AssetCatalogEntry& record) {
  return {.name = record.name(),
          .assets = {record.assets().begin(), record.assets().end()},
          .dependencies = {record.dependencies().begin(), record.dependencies().end()},
          .crc = record.crc(),
          .hash = record.hash(),
          .size = record.size(),
          .encrypted = record.encrypted(),
          .predownload = record.predownload(),
          .originalCrc = record.originalcrc()};
}

void ToRecord(const AssetCatalogEntry& entry, ::AssetManagement::AssetCatalogEntry& record) {
  record.set_name(entry.name);
  for (const std::string& asset : entry.assets) record.add_assets(asset);
  for (const std::string& dependency : entry.dependencies) record.add_dependencies(dependency);
  record.set_crc(entry.crc);
  record.set_hash(entry.hash);
  record.set_size(entry.size);
  record.set_encrypted(entry.encrypted);
  record.set_predownload(entry.predownload);
  record.set_originalcrc(entry.originalCrc);
}

void CheckAlone(const AssetCatalogEntry& entry) {
  if (!StaysInside(entry.name)) throw CatalogError(fmt::format("the bundle '{}' lies outside its folder", entry.name));
  // The digit is taken as unsigned char, since std::isxdigit is undefined for negative values,
  // which a plain char may have.
  const bool isHexadecimal = std::ranges::all_of(entry.hash, [](unsigned char digit) { return std::isxdigit(digit); });
  if (!isHexadecimal || entry.hash.size() > LongestHash) {
    throw CatalogError(fmt::format("the bundle '{}' has no version hash", entry.name));
  }
  if (entry.size < 0 || entry.size > LargestBundle) {
    throw CatalogError(fmt::format("the bundle '{}' can't have {} bytes", entry.name, entry.size));
  }
}

}  // namespace

AssetCatalog AssetCatalog::FromFile(ByteView file, ByteView key) {
  // The order mirrors ToFile: the data is deflated before it is encrypted, so it must be decrypted
  // before it can be inflated.
  AssetCatalog catalog = Parse(Inflate(AESStreamWrapper::Read(file, key), LargestRecord));
  // Parse accepts any well-formed record, so a caller that uses it directly must call Check
  // itself.
  catalog.Check();
  return catalog;
}

Bytes AssetCatalog::ToFile(ByteView key) const { return AESStreamWrapper::Write(Deflate(Serialize()), key); }

AssetCatalog AssetCatalog::Parse(ByteView record) {
  ::AssetManagement::AssetCatalog parsed;
  // The size is compared first, so that the cast to int can't overflow.
  if (record.size() > LargestRecord || !parsed.ParseFromArray(record.data(), static_cast<int>(record.size()))) {
    throw CatalogError("the bytes are no asset catalogue");
  }
  AssetCatalog catalog{.assetEncryptionKey = parsed.assetencryptionkey()};
  for (const auto& entry : parsed.entries()) catalog.entries.push_back(FromRecord(entry));
  return catalog;
}

Bytes AssetCatalog::Serialize() const {
  ::AssetManagement::AssetCatalog record;
  for (const AssetCatalogEntry& entry : entries) ToRecord(entry, *record.add_entries());
  record.set_assetencryptionkey(assetEncryptionKey);
  return ToBytes(record.SerializeAsString());
}

void AssetCatalog::Check() const {
  // Both sets hold views into the strings of the entries, which stay unchanged during the check.
  std::unordered_set<std::string_view> names;
  std::unordered_set<std::string_view> keys;
  for (const AssetCatalogEntry& entry : entries) {
    CheckAlone(entry);
    if (!names.insert(entry.name).second) throw CatalogError(fmt::format("two bundles are named '{}'", entry.name));
    for (const std::string& asset : entry.assets) {
      // Keys must be unique across all bundles, not just within one. Two scenes in different
      // folders collide if their files have the same name: a/Town.scene and b/Town.scene both give
      // Town.
      const std::string_view key = AssetKey(asset);
      if (!keys.insert(key).second) throw CatalogError(fmt::format("two assets are named '{}'", key));
    }
  }
  // This needs a second pass, since an entry may depend on one that is listed after it.
  for (const AssetCatalogEntry& entry : entries) {
    for (const std::string& dependency : entry.dependencies) {
      if (names.contains(dependency)) continue;
      throw CatalogError(fmt::format("the bundle '{}' needs '{}', which is not listed", entry.name, dependency));
    }
  }
}

// The result is a view into the argument, so it must not outlive that string.
std::string_view AssetKey(std::string_view fullName) {
  constexpr std::string_view SceneExtension = ".scene";
  if (!fullName.ends_with(SceneExtension)) return fullName;
  fullName.remove_suffix(SceneExtension.size());
  // Without a slash, rfind returns npos, and npos + 1 wraps to 0, which keeps the whole name.
  // Assets/Maps/Town.scene gives Town.
  return fullName.substr(fullName.rfind('/') + 1);
}

}  // namespace Qel
