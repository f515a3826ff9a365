/*
 * Stores path mesh layers as a magic text followed by one deflated block: the header, then the
 * patches. Read undoes what Write does, and checks sizes before copying and values before
 * returning, so later code can rely on the ranges. The records are raw memory, so a change to the
 * layout of Header or Patch makes existing files unreadable.
 */
#include "engine/navigation/detail/NavMeshLayers.h"

#include <bit>
#include <cstring>

#include "engine/crypto/Deflate.h"

namespace Qel::Detail {
namespace {

constexpr std::string_view Magic = "QPM1";
constexpr float LargestMeasure = 1e5f;
constexpr int LargestIndex = 1 << 12;

static_assert(std::endian::native == std::endian::little, "the records are stored as they lie in memory");

// NaN and infinities fail this comparison too.
bool IsMeasure(float value) { return std::abs(value) < LargestMeasure; }

bool IsValid(const NavMeshLayers::Header& header) {
  return std::ranges::all_of(
      std::array{header.originX, header.originZ, header.walkerRadius, header.walkerHeight, header.stepHeight},
      &IsMeasure);
}

// Detour follows a connection without checking that the cell exists.
bool IsValid(const Patch& patch) {
  enum Towards : uint8_t { Left = 1, Ahead = 2, Right = 4, Back = 8 };
  constexpr int Last = TileCells - 1;
  for (int i = 0; i < TileCells; ++i) {
    const auto at = [&](int x, int z) { return patch.connections[x + z * TileCells]; };
    // Cells on the rim must not connect outwards. For example, a cell at x 0 with the Left bit
    // would lead to x -1, so the patch is refused.
    if ((at(0, i) & Left) || (at(i, Last) & Ahead) || (at(Last, i) & Right) || (at(i, 0) & Back)) return false;
  }
  const auto isIndex = [](int32_t value) { return value >= 0 && value < LargestIndex; };
  return isIndex(patch.x) && isIndex(patch.z) && isIndex(patch.storey) && IsMeasure(patch.bottom) &&
         std::ranges::all_of(patch.ground,
                             [](uint8_t kind) { return kind == NoGround || kind == Slope || kind == Level; });
}

}  // namespace

NavMeshLayers NavMeshLayers::Read(ByteView bytes) {
  if (!AsText(bytes).starts_with(Magic)) throw std::runtime_error("this is no path mesh");
  // Bounds the inflated size by the largest mesh allowed, so a small file can't ask for unlimited
  // memory.
  const Bytes plain = Inflate(bytes.subspan(Magic.size()), sizeof(Header) + MostPatches * sizeof(Patch));
  // A header without patches is refused as well, so a mesh that was read has at least one patch.
  // The remainder must be zero, as the number of patches isn't stored but follows from the size.
  if (plain.size() <= sizeof(Header) || (plain.size() - sizeof(Header)) % sizeof(Patch) != 0) {
    throw std::runtime_error("the path mesh is cut short");
  }
  NavMeshLayers meshLayers;
  meshLayers.patches.resize((plain.size() - sizeof(Header)) / sizeof(Patch));
  std::memcpy(&meshLayers.header, plain.data(), sizeof(Header));
  std::memcpy(meshLayers.patches.data(), plain.data() + sizeof(Header), plain.size() - sizeof(Header));
  if (!IsValid(meshLayers.header) ||
      !std::ranges::all_of(meshLayers.patches, [](const Patch& each) { return IsValid(each); })) {
    throw std::runtime_error("the path mesh is damaged");
  }
  return meshLayers;
}

Bytes NavMeshLayers::Write() const {
  Bytes plain(sizeof(Header) + patches.size() * sizeof(Patch));
  std::memcpy(plain.data(), &header, sizeof(Header));
  std::memcpy(plain.data() + sizeof(Header), patches.data(), patches.size() * sizeof(Patch));
  Bytes bytes = Deflate(plain);
  // The magic stays outside the deflated data, so Read can reject a foreign file before inflating
  // anything.
  bytes.insert(bytes.begin(), Magic.begin(), Magic.end());
  return bytes;
}

Bounds NavMeshLayers::BoundsOf(const Patch& patch) const {
  const Vec3 corner{header.originX + patch.x * TileSize, patch.bottom, header.originZ + patch.z * TileSize};
  // Heights within a patch are bytes, so its top lies at most 255 cell heights above its bottom,
  // wherever its ground really ends.
  return Bounds::MinMax(corner, corner + Vec3(TileSize, UINT8_MAX * CellHeight, TileSize));
}

}  // namespace Qel::Detail
