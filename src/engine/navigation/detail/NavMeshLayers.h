#pragma once

#include <array>
#include <vector>

#include "engine/base/Bytes.h"
#include "engine/base/Math.h"

namespace Qel::Detail {

inline constexpr float CellSize = 0.2f;
inline constexpr float CellHeight = 0.05f;
inline constexpr int TileCells = 64;
inline constexpr float TileSize = CellSize * TileCells;

// Polygons never span two kinds of ground. As they are flat between their corners, that keeps them on a ramp.
enum Ground : uint8_t { NoGround = 0, Slope = 62, Level = 63 };

// One storey of one tile, cell by cell and row by row.
struct Patch {
  using Grid = std::array<uint8_t, TileCells * TileCells>;

  int32_t x = 0, z = 0, storey = 0;
  float bottom = 0;
  Grid heights;      // above `bottom`
  Grid ground;       // of the kind Ground
  Grid connections;  // a bit for each neighbour in this patch, and above them one for each in another
};

// Where one can stand, as cells. A .paths file holds these and not polygons, so that obstacles can be cut out.
struct NavMeshLayers {
  struct Header {
    float originX = 0, originZ = 0;
    float walkerRadius = 0, walkerHeight = 0, stepHeight = 0;
  };
  static constexpr size_t MostPatches = 1 << 14;

  // Throws std::runtime_error.
  static NavMeshLayers Read(ByteView bytes);
  Bytes Write() const;

  Bounds BoundsOf(const Patch& patch) const;

  Header header;
  std::vector<Patch> patches;
  std::vector<Bytes> plainTiles;  // by patch: Detour's tile without obstacles. Not in the file
};

}  // namespace Qel::Detail
