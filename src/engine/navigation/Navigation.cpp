/*
 * Queues path requests and works them off with searches that advance a slice at a time in a pool
 * job. FindPath adds a request and returns its task. Each frame, the step drops finished requests,
 * brings the terrain in line with the enabled surface and obstacles, gives waiting requests a
 * search, and sends all running searches off together. When the job is back, the results of the
 * searches that are done become the answers. NearestPoint skips this queue and asks the terrain
 * directly.
 */
#include "engine/navigation/Navigation.h"

#include <list>

#include "engine/base/Recycled.h"
#include "engine/frame/Frame.h"
#include "engine/navigation/NavigationObstacle.h"
#include "engine/navigation/PathMesh.h"
#include "engine/navigation/detail/Search.h"
#include "engine/object/Service.h"
#include "engine/scene/Search.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

using namespace Detail;

// The current terrain and the searches on it. One job per frame advances all searches. The terrain changes only while
// no search is running, and new searches wait for a pending change, so neither starves the other.
class Pathfinder : public Service<Pathfinder> {
 public:
  Task<Path> Ask(const Vec3& start, const Vec3& goal, const Navigation::SearchLimits& limits) {
    Source<Path>& answer = requests.emplace_back(start, goal, limits, Source<Path>(this)).answer;
    answer.OnCancel([] {});
    return answer.Answer();
  }

  // Returns null if there is no surface.
  const std::shared_ptr<Terrain>& PresentTerrain() {
    std::shared_ptr<const NavMeshLayers> wanted;
    ForEachEnabled<PathSurface>([&](const PathSurface& surface) {
      if (surface.mesh) wanted = surface.mesh->meshLayers;
    });
    // Compares the layers and not the surface, so a change between two surfaces with the same mesh
    // keeps the carved terrain. On a real change the searches are dropped from the pool, but
    // requests hold their own references and go on with the searches they have.
    if (wanted != (terrain ? terrain->meshLayers : nullptr)) {
      terrain = wanted ? std::make_shared<Terrain>(wanted) : nullptr;
      searches.clear();
    }
    return terrain;
  }

  void Step() {
    // A slice may outlast a frame. Until it is back, the terrain must not be carved and no second
    // job may advance the same searches.
    if (isSlicing) return;
    // Dropping a request also releases its search, which makes that search idle again and no
    // longer holds up a pending carve.
    std::erase_if(requests, [](const Request& request) { return request.answer.IsDone(); });
    // The null check must come first, because ApplyObstacles dereferences the terrain. Without a
    // surface the searches still begin, on a null terrain, so requests don't wait for one to
    // appear.
    if (PresentTerrain() == nullptr || ApplyObstacles()) BeginSearches();

    // The job gets its own list of references, because Ask may add to `requests` while it runs.
    RecycledVector<std::shared_ptr<Search>> running;
    running.reserve(requests.size());
    for (const Request& request : requests) {
      if (request.search) running.push_back(request.search);
    }
    if (!running.empty()) Slice(std::move(running)).EndWith(this).Ignore();
  }

 private:
  struct Request {
    Vec3 start, goal;
    Navigation::SearchLimits limits;
    Source<Path> answer;
    std::shared_ptr<Search> search;  // set once the search has started
  };

  // Returns whether the terrain is up to date.
  bool ApplyObstacles() {
    footprints.clear();
    ForEachEnabled<NavigationObstacle>([this](const NavigationObstacle& obstacle) {
      if (const std::optional<Footprint> footprint = Footprint::Of(obstacle)) footprints.push_back(*footprint);
    });
    if (footprints == terrain->Footprints()) return true;
    // Carving changes the terrain that these searches read. Returning false keeps Step from
    // starting new ones, so the running ones drain and a later frame can carve.
    if (std::ranges::any_of(requests, [](const Request& request) { return request.search != nullptr; })) return false;
    terrain->Carve(footprints);
    return true;
  }

  void BeginSearches() {
    for (Request& request : requests) {
      if (request.search) continue;
      request.search = IdleSearch(request.limits.nodeCapacity);
      request.search->Start(request.start, request.goal, request.limits);
    }
  }

  std::shared_ptr<Search> IdleSearch(int nodeCapacity) {
    const auto idle = std::ranges::find_if(searches, [&](const std::shared_ptr<Search>& search) {
      // A use count of 1 means that the pool alone holds the search, so no request or job still
      // needs it. The capacity is fixed when a search is made, hence the exact match.
      return search.use_count() == 1 && search->nodeCapacity == nodeCapacity;
    });
    return idle != searches.end() ? *idle : searches.emplace_back(std::make_shared<Search>(terrain, nodeCapacity));
  }

  Task<> Slice(RecycledVector<std::shared_ptr<Search>> running) {
    isSlicing = true;
    co_await RunJob([running = std::move(running)] {
      for (const std::shared_ptr<Search>& search : running) search->Advance();
    });
    // Cleared before the answers are set, since an answer may resume a caller at once. If that
    // caller asks again, the loop may reach the new request, whose null search makes it pass.
    isSlicing = false;
    for (Request& request : requests) {
      if (request.search && request.search->IsDone()) request.answer.Set(request.search->Result());
    }
  }

  std::shared_ptr<Terrain> terrain;
  std::vector<std::shared_ptr<Search>> searches;  // on this terrain, also those that are idle
  // A list, because a caller may add a request when it is answered.
  std::list<Request, RecyclingAllocator<Request>> requests;
  std::vector<Footprint> footprints;
  bool isSlicing = false;
};

const FramePass stepping(FrameStage::Simulation, "Paths", PassOf(&Pathfinder::Step));

}  // namespace

Task<Path> Navigation::FindPath(Vec3 start, Vec3 goal, int nodeCapacity) {
  return FindPath(start, goal, SearchLimits{.nodeCapacity = nodeCapacity});
}

Task<Path> Navigation::FindPath(Vec3 start, Vec3 goal, SearchLimits limits) {
  return Pathfinder::I()->Ask(start, goal, limits);
}

std::optional<Vec3> Navigation::NearestPoint(const Vec3& position, float maxDistance) {
  const std::shared_ptr<Terrain>& terrain = Pathfinder::I()->PresentTerrain();
  if (!terrain) return std::nullopt;
  const std::optional<Location> nearest = terrain->Locate(position, Vec3(maxDistance));
  // The reach is the same along each axis, so it describes a box, whose corners lie beyond the
  // distance. With a maxDistance of 2, a point offset by (2, 0, 2) is about 2.83 away and is
  // refused here.
  if (!nearest || glm::distance(nearest->point, position) > maxDistance) return std::nullopt;
  return nearest->point;
}

}  // namespace Qel
