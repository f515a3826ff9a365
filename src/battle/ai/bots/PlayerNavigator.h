#pragma once

#include "engine/navigation/Navigation.h"

namespace Qel {

// One bot's or drone's way over the stage's path mesh: it asks for the path, and hands its corners out one by one.
// The engine searches on the pool, a slice in each frame, and straightens the result.
class PlayerNavigator {
 public:
  enum class Status { Searching, Walking, Arrived, NotFound };

  // Whether a point stands on the mesh or above it. `nearestPosition` becomes the mesh's nearest point within
  // `threshold` metres, or the point itself if there is none.
  static bool IsOnNavMesh(const Vec3& position, Vec3& nearestPosition, float threshold);
  // The nearest point of the mesh within `threshold` metres, or else the point itself.
  static Vec3 AdjustNavPosition(const Vec3& position, float threshold = 5);

  ~PlayerNavigator() { search.Cancel(); }

  // Ends that lie off the mesh are moved onto it. A search that is under way is dropped.
  void FindPath(const Vec3& start, const Vec3& end);
  // Once a frame: takes the search's answer, and passes the corners that the bot has reached. If it has fallen off its
  // path, another search begins.
  Status Update(const Vec3& position);
  // While it is walking.
  const Vec3& GetWaypoint() const { return waypoints[curWaypointIndex]; }

 private:
  Vec3 goal;
  Task<Path> search;
  RecycledVector<Vec3> waypoints;
  size_t curWaypointIndex = 0;
};

}  // namespace Qel
