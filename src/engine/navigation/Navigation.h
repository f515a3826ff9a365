#pragma once

#include <optional>

#include "engine/base/Math.h"
#include "engine/base/Recycled.h"
#include "engine/task/Task.h"

namespace Qel {

// The corners of a path, from start to end. There are none if no path was found.
struct Path {
  RecycledVector<Vec3> corners;
  bool isPartial = false;  // the goal is out of reach, and this ends as near to it as the search has come
};

// Finds paths on the mesh of the enabled PathSurface. Without one, nothing is found.
namespace Navigation {

// How far from the mesh a search's two ends may lie, along each axis.
inline constexpr Vec3 EndTolerance{2, 1, 2};
inline constexpr int IterationsInAFrame = 32;

struct SearchLimits {
  int nodeCapacity = 512;
  Vec3 endTolerance = EndTolerance;
  int iterationsInAFrame = IterationsInAFrame;
};

// Searches on the pool, a slice in each frame; cancelling the task stops it. It looks at no more than `nodeCapacity`
// polygons.
Task<Path> FindPath(Vec3 start, Vec3 goal, int nodeCapacity = 512);
Task<Path> FindPath(Vec3 start, Vec3 goal, SearchLimits limits);

std::optional<Vec3> NearestPoint(const Vec3& position, float maxDistance);

}  // namespace Navigation
}  // namespace Qel
