#include "engine/navigation/detail/Search.h"

namespace Qel::Detail {
namespace {

constexpr int FewestNodes = 4;
constexpr int MostNodes = 65535;

}  // namespace

Search::Search(std::shared_ptr<const Terrain> terrain, const Vec3& start, const Vec3& goal,
               const Navigation::SearchLimits& limits)
    : terrain(std::move(terrain)),
      start(start),
      goal(goal),
      nodeCapacity(std::clamp(limits.nodeCapacity, FewestNodes, MostNodes)),
      endTolerance(limits.endTolerance),
      iterationsInAFrame(std::max(limits.iterationsInAFrame, 1)) {}

void Search::Advance() {
  const bool canGoOn = std::exchange(hasBegun, true) || Begin();
  const dtStatus status = canGoOn ? query.updateSlicedFindPath(iterationsInAFrame, nullptr) : DT_FAILURE;
  if (!dtStatusInProgress(status)) result = dtStatusSucceed(status) ? Finish() : Path{};
}

bool Search::Begin() {
  if (!terrain || dtStatusFailed(query.init(&terrain->Mesh(), nodeCapacity))) return false;
  const std::optional<Location> from = terrain->Locate(start, endTolerance);
  const std::optional<Location> to = terrain->Locate(goal, endTolerance);
  if (!from || !to) return false;
  start = from->point;
  goal = to->point;
  goalPolygon = to->polygon;
  return !dtStatusFailed(query.initSlicedFindPath(from->polygon, to->polygon, &start.x, &goal.x, &filter));
}

Path Search::Finish() {
  std::vector<dtPolyRef> corridor(nodeCapacity);
  int length = 0;
  query.finalizeSlicedFindPath(corridor.data(), &length, nodeCapacity);
  if (length == 0) return {};

  Path path{std::vector<Vec3>(length + 2), corridor[length - 1] != goalPolygon};
  Vec3 end = goal;
  if (path.isPartial) query.closestPointOnPoly(corridor[length - 1], &goal.x, &end.x, nullptr);
  std::vector<dtPolyRef> polygons(path.corners.size());
  int count = 0;
  query.findStraightPath(&start.x, &end.x, corridor.data(), length, &path.corners[0].x, nullptr, polygons.data(),
                         &count, static_cast<int>(path.corners.size()), DT_STRAIGHTPATH_AREA_CROSSINGS);
  path.corners.resize(count);
  for (int i = 0; i < count; ++i) {
    path.corners[i] = terrain->OnTheGround({i + 1 < count ? polygons[i] : corridor[length - 1], path.corners[i]});
  }
  return path;
}

}  // namespace Qel::Detail
