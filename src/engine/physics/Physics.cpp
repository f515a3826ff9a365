/*
 * Answers rays, sphere sweeps and overlap tests from the physics world's collider trees. A query
 * refreshes the trees through PresentTrees, lets them propose candidates by layer and bounds,
 * drops those that Sees rejects, and runs the exact test on the rest. Rays and sweeps share Cast,
 * which collects in NearestHits and shortens the reach once the caller's buffer is full. Overlaps
 * keep what the trees yield first, without sorting.
 */
#include "engine/physics/Physics.h"

#include "engine/physics/detail/PhysicsWorld.h"
#include "engine/scene/LayerMatrix.h"
#include "engine/task/Jobs.h"

namespace Qel::Physics {
namespace {

using namespace Detail;

constexpr size_t RaysInAJob = 128;  // fewer rays finish before another thread has woken up

// Tells whether the filter could accept a trigger at all. If not, the trees needn't have their
// triggers refreshed.
bool SeesTriggers(const QueryFilter& filter) {
  return filter.triggers == Triggers::All ||
         (filter.triggers == Triggers::OnTargetLayers && (filter.layers & LayerMatrix::TargetLayers()) != LayerMask{});
}

// Without triggers, just the solids are refreshed, so a caller must pass true if any of its
// filters can accept a trigger.
const ColliderTrees& PresentTrees(bool withTriggers) {
  PhysicsWorld& world = *PhysicsWorld::I();
  withTriggers ? world.RefreshFixtures() : world.RefreshSolids();
  return world.trees;
}

// The filter's layers aren't tested here, because the trees get them as an argument of the search.
bool Sees(const QueryFilter& filter, const Fixture& fixture) {
  if (!SidesMeet(filter.side, fixture.side)) return false;
  if (!fixture.isTrigger || filter.triggers == Triggers::All) return true;
  return filter.triggers == Triggers::OnTargetLayers && LayerMatrix::TargetLayers().Contains(fixture.layer);
}

// Keeps the nearest hits in the caller's buffer.
class NearestHits {
 public:
  NearestHits(std::span<RaycastHit> buffer, float reach) : reach(reach), buffer(buffer) {}

  // Inserts in order of distance. With room for two and hits at 1 and 4, a hit at 3 replaces the
  // 4, and reach drops to 3. A full buffer gives up its last entry without comparing, so the hit
  // must lie within reach. The buffer must not be empty, or count - 1 would wrap round.
  void Add(const RaycastHit& hit) {
    size_t place = count < buffer.size() ? count++ : count - 1;
    for (; place > 0 && buffer[place - 1].distance > hit.distance; --place) buffer[place] = buffer[place - 1];
    buffer[place] = hit;
    if (count == buffer.size()) reach = buffer.back().distance;
  }
  std::span<RaycastHit> Found() const { return buffer.first(count); }

  float reach;  // hits beyond this distance can be skipped

 private:
  const std::span<RaycastHit> buffer;
  size_t count = 0;
};

// `test` takes a fixture, the ray with a direction of length 1, and the reach.
template <class Test>
std::span<RaycastHit> Cast(const ColliderTrees& trees, const RaycastCommand& command, const Vec3& halfSize,
                           std::span<RaycastHit> buffer, Test test) {
  const Ray ray{command.ray.origin, Normalized(command.ray.direction)};
  const bool isValid = IsValid(ray.origin) && IsValid(halfSize) && IsValid(ray.direction) && ray.direction != Vec3();
  // Written as a negated comparison so that a NaN distance is turned away too.
  if (!isValid || !(command.maxDistance >= 0) || buffer.empty()) return {};

  // Unlimited is the largest float, and arithmetic with it could overflow, so the reach is capped.
  NearestHits hits(buffer, std::min(command.maxDistance, WorldLimit));
  trees.ForEachAlong(ray, halfSize, hits.reach, command.filter.layers, [&](const Fixture& fixture) {
    if (!Sees(command.filter, fixture)) return;
    if (const RaycastHit hit = test(fixture, ray, hits.reach)) hits.Add(hit);
  });
  return hits.Found();
}

std::span<RaycastHit> CastRay(const ColliderTrees& trees, const RaycastCommand& command, std::span<RaycastHit> buffer) {
  return Cast(trees, command, {}, buffer,
              [](const Fixture& fixture, const Ray& ray, float reach) { return fixture.Raycast(ray, reach); });
}

// The trees are searched from the ray's origin with the shape's extents, so the shape must be
// centred on that origin, as both sphere casts place it.
std::span<RaycastHit> CastShape(const Convex& shape, const RaycastCommand& command, AtStart atStart,
                                std::span<RaycastHit> buffer) {
  return Cast(PresentTrees(SeesTriggers(command.filter)), command, BoundsOf(shape).extents, buffer,
              [&](const Fixture& fixture, const Ray& ray, float reach) {
                return fixture.Hit(Sweep(shape, ray.direction, reach, fixture.Placed(), atStart));
              });
}

std::span<Ref<Collider>> Overlap(const Convex& shape, const QueryFilter& filter, std::span<Ref<Collider>> buffer) {
  const Bounds bounds = BoundsOf(shape);
  if (!IsValid(bounds.center) || !IsValid(bounds.extents)) return {};
  size_t count = 0;
  PresentTrees(SeesTriggers(filter)).ForEachWithin(bounds, filter.layers, [&](const Fixture& fixture) {
    // The cheap tests come first. Once the buffer is full, further candidates are passed over.
    if (count < buffer.size() && Sees(filter, fixture) && Overlaps(shape, fixture.Placed())) {
      buffer[count++] = fixture.collider;
    }
  });
  return buffer.first(count);
}

}  // namespace

Vec3 Gravity() { return PhysicsWorld::I()->gravity; }

RaycastHit Raycast(const Ray& ray, float maxDistance, const QueryFilter& filter) {
  RaycastHit hit;
  // With a buffer of one, each hit shortens the reach for the next candidate. If there is none,
  // `hit` stays empty and converts to false.
  RaycastAll(ray, maxDistance, filter, {&hit, 1});
  return hit;
}

std::span<RaycastHit> RaycastAll(const Ray& ray, float maxDistance, const QueryFilter& filter,
                                 std::span<RaycastHit> buffer) {
  return CastRay(PresentTrees(SeesTriggers(filter)), {ray, maxDistance, filter}, buffer);
}

RaycastHit Linecast(const Vec3& from, const Vec3& to, const QueryFilter& filter) {
  // If both points are the same, the direction is zero and nothing is hit.
  return Raycast({from, to - from}, glm::distance(from, to), filter);
}

void RaycastBatch(std::span<const RaycastCommand> commands, std::span<RaycastHit> hits) {
  if (hits.size() < commands.size()) throw std::invalid_argument("a batch of rays needs a hit for each command");
  // One refresh, made before the jobs start, serves them all. A single command that can see
  // triggers is enough to include them.
  const ColliderTrees& trees = PresentTrees(std::ranges::any_of(commands, SeesTriggers, &RaycastCommand::filter));
  const auto castPart = [&](size_t part) {
    for (size_t i = part * RaysInAJob; i < std::min((part + 1) * RaysInAJob, commands.size()); ++i) {
      // CastRay leaves the buffer alone on a miss, so an old hit must be cleared first.
      hits[i] = {};
      CastRay(trees, commands[i], hits.subspan(i, 1));
    }
  };
  if (commands.size() <= RaysInAJob) {
    castPart(0);
  } else {
    // Rounds up: 300 commands make 3 jobs, and the last one casts rays 256 to 299.
    ParallelFor((commands.size() + RaysInAJob - 1) / RaysInAJob, std::cref(castPart));
  }
}

RaycastHit SphereCast(const Ray& ray, float radius, float maxDistance, const QueryFilter& filter) {
  const btSphereShape sphere(radius);
  RaycastHit hit;
  CastShape({sphere, {ray.origin}}, {ray, maxDistance, filter}, AtStart::Skip, {&hit, 1});
  return hit;
}

std::span<RaycastHit> SphereCastAll(const Ray& ray, float radius, float maxDistance, const QueryFilter& filter,
                                    std::span<RaycastHit> buffer) {
  const btSphereShape sphere(radius);
  return CastShape({sphere, {ray.origin}}, {ray, maxDistance, filter}, AtStart::Report, buffer);
}

std::span<Ref<Collider>> OverlapSphere(const Vec3& center, float radius, const QueryFilter& filter,
                                       std::span<Ref<Collider>> buffer) {
  const btSphereShape sphere(radius);
  return Overlap({sphere, {center}}, filter, buffer);
}

std::span<Ref<Collider>> OverlapBox(const OrientedBox& box, const QueryFilter& filter,
                                    std::span<Ref<Collider>> buffer) {
  const SharpBox shape(box.halfSize);
  return Overlap({shape, {box.center, box.rotation}}, filter, buffer);
}

}  // namespace Qel::Physics
