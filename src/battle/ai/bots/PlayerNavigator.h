#pragma once

#include "engine/navigation/Navigation.h"

namespace Qel {

// One bot's or drone's way over the stage's path mesh: it asks for the path, and hands its corners out one by one.
class PlayerNavigator {
 public:
  enum class Status { Searching, Walking, Arrived, NotFound };

  ~PlayerNavigator() { search.Cancel(); }

  // Ends that lie off the mesh are moved onto it. A search that is under way is dropped.
  void FindPath(const Vec3& start, const Vec3& goal);
  // Once a frame: takes the search's answer, and passes the corners that the bot has reached.
  Status Update(const Vec3& position);
  // While it is walking.
  const Vec3& Waypoint() const { return path.corners[waypointIndex]; }

 private:
  Task<Path> search;
  Path path;
  size_t waypointIndex = 0;
};

}  // namespace Qel
