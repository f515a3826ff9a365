#pragma once

#include "engine/navigation/Navigation.h"
#include "engine/navigation/detail/Terrain.h"

namespace Qel::Detail {

// One search for a path. Its request and the job that advances it share it.
class Search {
 public:
  // `terrain` may be null.
  Search(std::shared_ptr<const Terrain> terrain, const Vec3& start, const Vec3& goal,
         const Navigation::SearchLimits& limits);

  // One slice, on any thread.
  void Advance();

  std::optional<Path> result;

 private:
  bool Begin();
  Path Finish();

  const std::shared_ptr<const Terrain> terrain;
  Vec3 start, goal;
  const int nodeCapacity;
  const Vec3 endTolerance;
  const int iterationsInAFrame;
  bool hasBegun = false;
  dtPolyRef goalPolygon = 0;
  const dtQueryFilter filter;
  dtNavMeshQuery query;
};

}  // namespace Qel::Detail
