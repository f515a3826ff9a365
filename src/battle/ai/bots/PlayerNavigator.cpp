#include "battle/ai/bots/PlayerNavigator.h"

#include "core/helpers/Vectors.h"

namespace Qel {

namespace {

constexpr float GoalSnapDistance = 10;
constexpr int NavMeshQueryNodeCapacity = 1024;
constexpr float WaypointRadius = 0.5f;
constexpr float WaypointHeight = 2;

// Seen from above.
bool IsAt(const Vec3& position, const Vec3& waypoint) {
  return SqrDistance(ToVector2XZ(position), ToVector2XZ(waypoint)) < WaypointRadius * WaypointRadius;
}

}  // namespace

bool PlayerNavigator::IsOnNavMesh(const Vec3& position, Vec3& nearestPosition, float threshold) {
  constexpr float SameSpot = 0.001f;
  constexpr float DeepestBelow = 0.1f;
  const std::optional<Vec3> nearest = Navigation::NearestPoint(position, threshold);
  nearestPosition = nearest.value_or(position);
  return nearest && glm::distance(ToVector2XZ(position), ToVector2XZ(*nearest)) < SameSpot &&
         position.y >= nearest->y - DeepestBelow;
}

// A point high above the mesh is moved too, since the search looks only a metre up and down for its ends.
Vec3 PlayerNavigator::AdjustNavPosition(const Vec3& position, float threshold) {
  Vec3 nearest;
  const bool isOnMesh = IsOnNavMesh(position, nearest, threshold);
  return isOnMesh && position.y - nearest.y < Navigation::EndTolerance.y ? position : nearest;
}

void PlayerNavigator::FindPath(const Vec3& start, const Vec3& end) {
  goal = end;
  search.Cancel();
  search = Navigation::FindPath(AdjustNavPosition(start), AdjustNavPosition(goal, GoalSnapDistance),
                                NavMeshQueryNodeCapacity);
}

PlayerNavigator::Status PlayerNavigator::Update(const Vec3& position) {
  if (search) {
    if (!search.IsDone()) return Status::Searching;
    waypoints = search.HasFailed() ? RecycledVector<Vec3>() : search.Result().corners;
    search = {};
    // The first corner is where the bot was when it asked.
    curWaypointIndex = 1;
  }
  if (waypoints.empty()) return Status::NotFound;
  for (; curWaypointIndex < waypoints.size() && IsAt(position, GetWaypoint()); ++curWaypointIndex) {
    if (std::abs(position.y - GetWaypoint().y) < WaypointHeight) continue;
    FindPath(position, goal);  // the bot has fallen off its path
    return Status::Searching;
  }
  return curWaypointIndex < waypoints.size() ? Status::Walking : Status::Arrived;
}

}  // namespace Qel
