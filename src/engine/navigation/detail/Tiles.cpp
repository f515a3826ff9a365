/*
 * Turns the cells of one patch into a tile that Detour can load. BuildTile copies the patch,
 * clears the cells that the footprints block, has Detour's tile cache builder make regions,
 * outlines and polygons of the rest, and packs these into bytes. What the builder allocates lies
 * in one arena, which has to live until Pack has read the polygons.
 */
#include "engine/navigation/detail/Tiles.h"

#include <memory_resource>

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/DetourTileCacheBuilder.h>

#include "engine/base/Log.h"

namespace Qel::Detail {
namespace {

constexpr float OutlineError = 1.1f;  // cells
// On a slope, the four cells around a corner differ by more than a step, but their polygons must still share it.
constexpr float SlopeAllowance = CellSize;
constexpr unsigned short Walkable = 1;

// Frees all allocations of one build when it is destroyed.
struct Arena : dtTileCacheAlloc {
  void* alloc(const size_t size) override { return memory.allocate(size); }
  void free(void*) override {}

  std::pmr::monotonic_buffer_resource memory;
};

void CutOut(const Footprint& footprint, const NavMeshLayers& meshLayers, Patch& patch) {
  const Bounds bounds = meshLayers.BoundsOf(patch);
  const float radius = meshLayers.header.walkerRadius;
  // Spares a footprint that is out of reach the test of all 4096 cells.
  if (!footprint.MayBlock(bounds, radius)) return;
  for (int cell = 0; cell < TileCells * TileCells; ++cell) {
    // The middle of the cell, at its ground. Cell 130 is column 2 of row 2, so it lies 0.5 from
    // the corner along x and z.
    const Vec3 offset{(cell % TileCells + 0.5f) * CellSize, patch.heights[cell] * CellHeight,
                      (cell / TileCells + 0.5f) * CellSize};
    // NoGround is 0, which the builder takes for not walkable. The heights stay, so the order of
    // the footprints doesn't matter.
    if (footprint.Blocks(bounds.Min() + offset, radius, meshLayers.header.walkerHeight)) patch.ground[cell] = NoGround;
  }
}

bool FindPolygons(Patch& patch, float stepHeight, Arena& arena, dtTileCachePolyMesh& polygons) {
  dtTileCacheLayerHeader header{.width = TileCells, .height = TileCells};
  // Filled by the first step and read by the second.
  Patch::Grid regions;
  dtTileCacheLayer layer{&header,       0, patch.heights.data(), patch.ground.data(), patch.connections.data(),
                         regions.data()};
  dtTileCacheContourSet outlines{};
  // Rounds down to whole height steps: a step height of 0.42 gives 8 here, and 12 for corners.
  const int step = static_cast<int>(stepHeight / CellHeight);
  const int cornerStep = static_cast<int>((stepHeight + SlopeAllowance) / CellHeight);
  return dtStatusSucceed(dtBuildTileCacheRegions(&arena, layer, step)) &&
         dtStatusSucceed(dtBuildTileCacheContours(&arena, layer, cornerStep, OutlineError, outlines)) &&
         dtStatusSucceed(dtBuildTileCachePolyMesh(&arena, outlines, polygons)) &&
         polygons.npolys <= MostPolygonsInATile;
}

Bytes Pack(const dtTileCachePolyMesh& polygons, const NavMeshLayers& meshLayers, const Patch& patch) {
  // A query's default filter passes over polygons that have no flag set.
  std::fill_n(polygons.flags, polygons.npolys, Walkable);
  const Vec3 min = meshLayers.BoundsOf(patch).Min();
  const Vec3 max = meshLayers.BoundsOf(patch).Max();
  // The vertices count cells and height steps from `bmin`; `cs` and `ch` give them their size. The
  // climb has the same allowance as the corners, as Detour compares heights with it when it links
  // neighbouring tiles.
  dtNavMeshCreateParams params{.verts = polygons.verts,
                               .vertCount = polygons.nverts,
                               .polys = polygons.polys,
                               .polyFlags = polygons.flags,
                               .polyAreas = polygons.areas,
                               .polyCount = polygons.npolys,
                               .nvp = DT_VERTS_PER_POLYGON,
                               .tileX = patch.x,
                               .tileY = patch.z,
                               .tileLayer = patch.storey,
                               .bmin = {min.x, min.y, min.z},
                               .bmax = {max.x, max.y, max.z},
                               .walkableHeight = meshLayers.header.walkerHeight,
                               .walkableRadius = meshLayers.header.walkerRadius,
                               .walkableClimb = meshLayers.header.stepHeight + SlopeAllowance,
                               .cs = CellSize,
                               .ch = CellHeight};
  unsigned char* data = nullptr;
  int size = 0;
  // Detour refuses a mesh without polygons, so a patch that is blocked entirely ends here as an
  // empty tile, without a warning.
  if (!dtCreateNavMeshData(&params, &data, &size)) return {};
  Bytes tile(data, data + size);
  dtFree(data);
  return tile;
}

}  // namespace

Bytes BuildTile(const NavMeshLayers& meshLayers, const Patch& patch, std::span<const Footprint> footprints) {
  // The caller's patch stays whole, so that ground comes back when a later build has fewer
  // footprints.
  Patch carved = patch;
  for (const Footprint& footprint : footprints) CutOut(footprint, meshLayers, carved);
  Arena arena;
  dtTileCachePolyMesh polygons{};
  if (!FindPolygons(carved, meshLayers.header.stepHeight, arena, polygons)) {
    const Vec3 middle = meshLayers.BoundsOf(patch).center;
    Log::Warning("The path mesh has a hole around x {:.0f}, z {:.0f}: the ground is too intricate", middle.x, middle.z);
    return {};
  }
  return Pack(polygons, meshLayers, patch);
}

}  // namespace Qel::Detail
