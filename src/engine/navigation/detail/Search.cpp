/*
 * Finds a path over the terrain's mesh in slices, so that a long search spreads over several
 * calls. Start notes the request, the first Advance places both ends on the mesh and sets up
 * Detour's sliced query, and later ones carry it on. The slice that succeeds turns the corridor of
 * polygons into corners on the ground.
 */
#include "engine/navigation/detail/Search.h"

namespace Qel::Detail {
namespace {

constexpr int FewestNodes = 4;
constexpr int MostNodes = 65535;

}  // namespace

Search::Search(std::shared_ptr<const Terrain> terrain, int nodeCapacity)
    : nodeCapacity(nodeCapacity), terrain(std::move(terrain)) {}

void Search::Start(const Vec3& from, const Vec3& to, const Navigation::SearchLimits& searchLimits) {
  start = from;
  goal = to;
  limits = searchLimits;
  hasBegun = false;
  isDone = false;
  corners.clear();
  isPartial = false;
}

void Search::Advance() {
  // If Begin fails, the search is done at once, without corners.
  const bool canGoOn = std::exchange(hasBegun, true) || Begin();
  const int iterations = std::max(limits.iterationsInAFrame, 1);
  const dtStatus status = canGoOn ? query.updateSlicedFindPath(iterations, nullptr) : DT_FAILURE;
  if (dtStatusSucceed(status)) Finish();
  isDone = !dtStatusInProgress(status);
}

// Detour keeps the buffers of the last search.
bool Search::Begin() {
  const int nodes = std::clamp(nodeCapacity, FewestNodes, MostNodes);
  if (!terrain || dtStatusFailed(query.init(&terrain->Mesh(), nodes))) return false;
  // A corridor holds no polygon twice, so it can't outgrow the nodes.
  corridor.resize(nodes);
  const std::optional<Location> from = terrain->Locate(start, limits.endTolerance);
  const std::optional<Location> to = terrain->Locate(goal, limits.endTolerance);
  if (!from || !to) return false;
  start = from->point;
  goal = to->point;
  goalPolygon = to->polygon;
  return !dtStatusFailed(query.initSlicedFindPath(from->polygon, to->polygon, &start.x, &goal.x, &filter));
}

void Search::Finish() {
  int length = 0;
  query.finalizeSlicedFindPath(corridor.data(), &length, static_cast<int>(corridor.size()));
  if (length == 0) return;

  // When the goal can't be reached, Detour's corridor leads to the polygon that came nearest.
  isPartial = corridor[length - 1] != goalPolygon;
  Vec3 end = goal;
  if (isPartial) query.closestPointOnPoly(corridor[length - 1], &goal.x, &end.x, nullptr);
  // Leaves room for both ends: 3 polygons get 5 corners.
  corners.resize(length + 2);
  polygons.resize(corners.size());
  int count = 0;
  query.findStraightPath(&start.x, &end.x, corridor.data(), length, &corners[0].x, nullptr, polygons.data(), &count,
                         static_cast<int>(corners.size()), DT_STRAIGHTPATH_AREA_CROSSINGS);
  corners.resize(count);
  // Detour gives the end point no polygon of its own, so the last corner takes the corridor's.
  for (int i = 0; i < count; ++i) {
    corners[i] = terrain->OnTheGround({i + 1 < count ? polygons[i] : corridor[length - 1], corners[i]});
  }
}

}  // namespace Qel::Detail
