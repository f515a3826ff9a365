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

  bool IsDone() const { return isDone; }
  // On the main thread, once it is done.
  Path Result() const { return {{corners.begin(), corners.end()}, isPartial}; }

  const int nodeCapacity;

 private:
  bool Begin();
  void Finish();

  const std::shared_ptr<const Terrain> terrain;
  const dtQueryFilter filter;
  dtNavMeshQuery query;
  std::vector<dtPolyRef> corridor;
  std::vector<dtPolyRef> polygons;  // of the corners

  Vec3 start, goal;
  Navigation::SearchLimits limits;
  bool hasBegun = false;
  dtPolyRef goalPolygon = 0;

  bool isDone = false;
  std::vector<Vec3> corners;
  bool isPartial = false;
};

}  // namespace Qel::Detail
