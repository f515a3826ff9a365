/*
 * Keeps Detour's mesh in step with the obstacles and finds places on it. Each patch has one tile
 * slot under the same index; SetTile swaps its content, for the constructor as well as for Carve.
 * Locate asks Detour for the nearest polygon, and OnTheGround then replaces the polygon's height
 * by that of the patch's cell.
 */
#include "engine/navigation/detail/Terrain.h"

namespace Qel::Detail {

Terrain::Terrain(std::shared_ptr<const NavMeshLayers> source)
    : meshLayers(std::move(source)), tiles(meshLayers->patches.size()), tileIds(tiles.size()) {
  const dtNavMeshParams params{{meshLayers->header.originX, 0, meshLayers->header.originZ},
                               TileSize,
                               TileSize,
                               static_cast<int>(tiles.size()),
                               MostPolygonsInATile};
  constexpr int FewestNodes = 4;  // this query never searches for paths
  if (dtStatusFailed(mesh.init(&params)) || dtStatusFailed(query.init(&mesh, FewestNodes))) throw std::bad_alloc();
  // Passes copies, since Detour writes its links into a tile's bytes.
  for (size_t patch = 0; patch < tiles.size(); ++patch) SetTile(patch, meshLayers->plainTiles[patch]);
}

void Terrain::SetTile(size_t patch, Bytes tile) {
  // Detour still points into the old bytes, so the tile has to leave the mesh before they are
  // replaced.
  if (tileIds[patch]) mesh.removeTile(std::exchange(tileIds[patch], 0), nullptr, nullptr);
  Bytes& kept = tiles[patch] = std::move(tile);
  if (kept.empty()) return;
  // OnTheGround gets from a polygon back to its patch by this.
  reinterpret_cast<dtMeshHeader*>(kept.data())->userId = static_cast<unsigned>(patch);
  mesh.addTile(kept.data(), static_cast<int>(kept.size()), 0, 0, &tileIds[patch]);
}

void Terrain::Carve(const std::vector<Footprint>& wanted) {
  std::vector<Footprint> changed;
  const auto noteMissing = [&changed](const std::vector<Footprint>& some, const std::vector<Footprint>& others) {
    std::ranges::copy_if(some, std::back_inserter(changed),
                         [&](const Footprint& each) { return std::ranges::find(others, each) == others.end(); });
  };
  // A footprint that moved is noted twice, at its new place and at its old one, so that both get
  // rebuilt.
  noteMissing(wanted, footprints);
  noteMissing(footprints, wanted);
  footprints = wanted;

  for (size_t i = 0; i < tiles.size(); ++i) {
    const Patch& patch = meshLayers->patches[i];
    const auto touches = [&](const Footprint& footprint) {
      return footprint.MayBlock(meshLayers->BoundsOf(patch), meshLayers->header.walkerRadius);
    };
    // BuildTile starts from the whole patch, so it needs all footprints and not just the changed
    // ones.
    if (std::ranges::any_of(changed, touches)) SetTile(i, BuildTile(*meshLayers, patch, footprints));
  }
}

std::optional<Location> Terrain::Locate(const Vec3& position, const Vec3& halfSize) const {
  // Detour visits every tile position in the query box, including empty ones.
  constexpr float Farthest = 1e6f;
  constexpr float WidestLook = 1000;
  // Put as negations so that NaN is turned away too.
  if (!(glm::length(position) < Farthest) || !(halfSize.x >= 0)) return std::nullopt;
  const Vec3 look = glm::min(halfSize, WidestLook);
  const dtQueryFilter filter;
  Location location;
  query.findNearestPoly(&position.x, &look.x, &filter, &location.polygon, &location.point.x);
  if (!location.polygon) return std::nullopt;
  return Location{location.polygon, OnTheGround(location)};
}

Vec3 Terrain::OnTheGround(const Location& location) const {
  if (!location.polygon) return location.point;
  const Patch& patch = meshLayers->patches[mesh.getTileByRef(location.polygon)->header->userId];
  // An offset of 3.5 along x and 1.1 along z gives column 17 and row 5, so cell 17 + 5 * 64 = 337.
  // A point on the far edge would give 64 and is held at 63.
  const glm::ivec3 at =
      glm::clamp((location.point - meshLayers->BoundsOf(patch).Min()) / CellSize, 0.0f, TileCells - 1.0f);
  const int cell = at.x + at.z * TileCells;
  if (patch.ground[cell] == NoGround) return location.point;
  return {location.point.x, patch.bottom + patch.heights[cell] * CellHeight, location.point.z};
}

}  // namespace Qel::Detail
