#include "battle/ai/bots/PlayerNavigator.h"

#include "core/helpers/Vectors.h"

namespace Qel {

namespace {

constexpr float StartSnapDistance = 5;
constexpr float GoalSnapDistance = 10;
constexpr int NodeCapacity = 1024;
constexpr float WaypointRadius = 0.5f;
constexpr float WaypointHeight = 2;

bool HasReached(const Vec3& position, const Vec3& waypoint) {
  return SqrDistance(ToVector2XZ(position), ToVector2XZ(waypoint)) < WaypointRadius * WaypointRadius &&
         std::abs(position.y - waypoint.y) < WaypointHeight;
}

}  // namespace

void PlayerNavigator::FindPath(const Vec3& start, const Vec3& goal) {
  search.Cancel();
  search = Navigation::FindPath(Navigation::NearestPoint(start, StartSnapDistance).value_or(start),
                                Navigation::NearestPoint(goal, GoalSnapDistance).value_or(goal), NodeCapacity);
}

PlayerNavigator::Status PlayerNavigator::Update(const Vec3& position) {
  if (search) {
    if (!search.IsDone()) return Status::Searching;
    path = search.HasFailed() ? Path{} : search.Result();
    search = {};
    // The first corner is where the bot was when it asked.
    waypointIndex = 1;
  }
  if (path.corners.empty()) return Status::NotFound;
  while (waypointIndex < path.corners.size() && HasReached(position, Waypoint())) ++waypointIndex;
  return waypointIndex < path.corners.size() ? Status::Walking : Status::Arrived;
}

}  // namespace Qel
