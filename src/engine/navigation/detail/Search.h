#pragma once

#include "engine/navigation/Navigation.h"
#include "engine/navigation/detail/Terrain.h"

namespace Qel::Detail {

// Searches for one path after the other, in the same buffers. Its request and the job that advances it share it.
class Search {
 public:
  // `terrain` may be null.
  Search(std::shared_ptr<const Terrain> terrain, int nodeCapacity);

  void Start(const Vec3& from, const Vec3& to, const Navigation::SearchLimits& searchLimits);
  // One slice, on any thread.
  void Advance();

  const int nodeCapacity;
  std::optional<Path> result;

 private:
  bool Begin();
  Path Finish();

  const std::shared_ptr<const Terrain> terrain;
  const dtQueryFilter filter;
  dtNavMeshQuery query;
  std::vector<dtPolyRef> corridor;
  std::vector<dtPolyRef> polygons;  // of the corners

  Vec3 start, goal;
  Navigation::SearchLimits limits;
  bool hasBegun = false;
  dtPolyRef goalPolygon = 0;
};

}  // namespace Qel::Detail
