/*
 * Writes and opens an archive that starts with a header and a table of rows, followed by the names
 * and data that the rows point to. Opening verifies the checksum, then the signature, then each
 * row, and collects views into the bytes without copying them. Find relies on the order of names
 * that this pass enforces. A wrapper is an ordinary bundle with one encrypted asset, and
 * unwrapping it opens the decrypted bytes in the same way.
 */
#include "engine/bundle/Bundle.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <limits>

#include <fmt/format.h>

#include "engine/bundle/AESStreamWrapper.h"
#include "engine/crypto/Digest.h"
#include "engine/storage/MappedFile.h"

namespace Qel {
namespace {

static_assert(std::endian::native == std::endian::little, "the records below are copied as they are");

constexpr std::array<char, 4> Signature{'Q', 'B', 'N', '1'};
constexpr size_t Alignment = 16;  // of each asset's data, so that readers can use it in place
constexpr std::string_view WrappedName = "bundle.bytes";

struct Header {
  std::array<char, 4> signature;
  uint32_t count;
};

// The offset counts from the start of the file.
struct Range {
  uint32_t offset;
  uint32_t size;
};

struct Row {
  Range name;
  Range bytes;
};

// The size is compared with what remains after the offset, since offset + size could overflow.
ByteView Within(ByteView file, size_t offset, size_t size) {
  if (offset > file.size() || size > file.size() - offset) throw BundleError("the bundle is cut short");
  return file.subspan(offset, size);
}

template <class Record>
Record RecordAt(ByteView file, size_t offset) {
  Record record;
  // The bytes are copied out, because a record in the file need not be aligned for its type.
  std::memcpy(&record, Within(file, offset, sizeof record).data(), sizeof record);
  return record;
}

size_t RowOffset(size_t index) { return sizeof(Header) + index * sizeof(Row); }

Range Append(Bytes& file, ByteView bytes) {
  if (file.size() + bytes.size() > std::numeric_limits<uint32_t>::max()) throw BundleError("too much for one bundle");
  const Range range{static_cast<uint32_t>(file.size()), static_cast<uint32_t>(bytes.size())};
  file.insert(file.end(), bytes.begin(), bytes.end());
  return range;
}

}  // namespace

Bytes Bundle::Write(const std::map<std::string, Bytes>& assets) {
  // The table comes first but is filled in last: its rows stay zero until the offsets of their
  // names and data are known.
  Bytes file(RowOffset(assets.size()));
  const Header header{Signature, static_cast<uint32_t>(assets.size())};
  std::memcpy(file.data(), &header, sizeof header);
  size_t index = 0;
  // The map iterates in ascending order of names, which the constructor demands.
  for (const auto& [name, bytes] : assets) {
    Row row{.name = Append(file, AsBytes(name))};
    // Rounds up to the next multiple of 16. With one asset the table ends at 24; a name of 5 bytes
    // ends at 29, so the data starts at 32.
    file.resize((file.size() + Alignment - 1) / Alignment * Alignment);
    row.bytes = Append(file, bytes);
    // The row's address is taken only now, since each Append may have moved the file's memory.
    std::memcpy(&file[RowOffset(index++)], &row, sizeof row);
  }
  return file;
}

Bytes Bundle::Wrap(ByteView file, ByteView key) {
  return Write({{std::string(WrappedName), AESStreamWrapper::Write(file, key)}});
}

Bundle::Shared Bundle::FromBytes(Bytes file, uint32_t crc) {
  // The bytes move to their final place before the views are made, and the bundle shares ownership
  // of them.
  const auto kept = std::make_shared<const Bytes>(std::move(file));
  return Shared(new Bundle(*kept, kept, crc));
}

Bundle::Shared Bundle::Map(const std::filesystem::path& file, uint32_t crc) {
  const auto mapped = std::make_shared<const MappedFile>(file);
  return Shared(new Bundle(mapped->Content(), mapped, crc));
}

Bundle::Shared Bundle::Unwrap(ByteView key, uint32_t originalCrc) const {
  if (items.empty()) throw BundleError("the wrapper is empty");
  // The new bundle owns the decrypted bytes, so it doesn't need the wrapper any longer.
  return FromBytes(AESStreamWrapper::Read(items.front().bytes, key), originalCrc);
}

Bundle::Bundle(ByteView file, std::shared_ptr<const void> keeper, uint32_t crc) : keeper(std::move(keeper)) {
  // The checksum also pages a mapped file in, so that the main thread doesn't wait for the disk later.
  if (const uint32_t actual = Crc32(file); actual != crc) {
    throw BundleError(fmt::format("the bundle is damaged: its CRC is {:08x}, not {:08x}", actual, crc));
  }
  const auto header = RecordAt<Header>(file, 0);
  if (header.signature != Signature) throw BundleError("the bytes are no bundle");
  // A count that is too high ends in a BundleError at the first row beyond the file.
  for (size_t index = 0; index < header.count; ++index) {
    const auto row = RecordAt<Row>(file, RowOffset(index));
    const Item item{AsText(Within(file, row.name.offset, row.name.size)),
                    Within(file, row.bytes.offset, row.bytes.size)};
    if (row.bytes.offset % Alignment != 0) throw BundleError("an asset of the bundle is out of line");
    // Names must strictly ascend, which also rules out duplicates. The binary search in Find
    // depends on it.
    if (!items.empty() && items.back().name >= item.name) throw BundleError("the bundle's names are out of order");
    items.push_back(item);
  }
}

std::optional<ByteView> Bundle::Find(std::string_view name) const {
  const auto found = std::ranges::lower_bound(items, name, {}, &Item::name);
  if (found == items.end() || found->name != name) return std::nullopt;
  return found->bytes;
}

}  // namespace Qel
