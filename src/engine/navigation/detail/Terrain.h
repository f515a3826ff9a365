#pragma once

#include <memory>

#include <recastnavigation/DetourNavMeshQuery.h>

#include "engine/navigation/detail/Tiles.h"

namespace Qel::Detail {

struct Location {
  dtPolyRef polygon = 0;
  Vec3 point;
};

// The Detour mesh built from NavMeshLayers, with the obstacles cut out. The pathfinder and its searches share it.
class Terrain {
 public:
  explicit Terrain(std::shared_ptr<const NavMeshLayers> meshLayers);

  const dtNavMesh& Mesh() const { return mesh; }
  // The nearest point of the polygons that reach into a box around `position`. On any thread.
  std::optional<Location> Locate(const Vec3& position, const Vec3& halfSize) const;
  // At the height of its cell. A polygon only has that of its corners, and a road's may all lie on the kerbs.
  Vec3 OnTheGround(const Location& location) const;

  const std::vector<Footprint>& Footprints() const { return footprints; }
  // Rebuilds the tiles under the footprints that were added or removed. No search may be running.
  void Carve(const std::vector<Footprint>& wanted);

  const std::shared_ptr<const NavMeshLayers> meshLayers;

 private:
  void SetTile(size_t patch, Bytes tile);

  std::vector<Footprint> footprints;
  std::vector<Bytes> tiles;  // by patch. Detour works in them
  std::vector<dtTileRef> tileIds;
  dtNavMesh mesh;
  dtNavMeshQuery query;  // only for looking, which leaves it unchanged
};

}  // namespace Qel::Detail
