/*
 * Measures queries on the town's stage: rays, paths, cutting out an obstacle and baking the path
 * mesh. The same thousand rays go through a bare Bullet world and through the engine's Physics, so
 * the gap between the two is the engine's own share. FreshStage starts every benchmark from a
 * newly loaded town and a stepped clock, and Frame::Shutdown ends it.
 */
#include <btBulletCollisionCommon.h>

#include "benchmarks/support/Allocations.h"
#include "engine/base/Random.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationObstacle.h"
#include "engine/navigation/PathMesh.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"
#include "examples/walk/Town.h"

namespace Qel {
namespace {

constexpr float RayLength = 100;

Ref<SceneObject> FreshStage() {
  Frame::Shutdown();
  Time::UseSteppedClock({});
  return Town::LoadStage();
}

// As shots and ground checks are: from the height of a chest, anywhere in the street, level or downwards.
std::vector<Ray> ThousandRays() {
  // The fixed seed gives both ray benchmarks the same rays, so their hit counts can be set side by
  // side.
  Random random(1);
  std::vector<Ray> rays(1000);
  for (Ray& ray : rays) {
    ray.origin = Town::Origin + Vec3(random.Range(-3.5f, 3.5f), 1.3f, random.Range(-10.0f, 160.0f));
    ray.direction = FromEuler({random.Range(-10.0f, 30.0f), random.Range(0.0f, 360.0f), 0}) * Axis::Forward;
  }
  return rays;
}

btVector3 ToBullet(const Vec3& v) { return {v.x, v.y, v.z}; }

// The stage as one would give it to Bullet without an engine.
class BareWorld {
 public:
  // Copies the colliders as they stand now; later movement in the scene does not reach this world.
  explicit BareWorld(const SceneObject& colliders) {
    for (const Ref<Collider>& collider : colliders.GetAllInChildren<Collider>()) {
      btCollisionObject& object = objects.emplace_back();
      // A mesh's points are taken in world space by ShapeOf, so its object keeps the identity
      // transform; turning or moving it here would apply the placement twice.
      if (!collider.As<MeshCollider>()) {
        const Quat turn = collider->object->Rotation();
        object.setWorldTransform(
            btTransform({turn.x, turn.y, turn.z, turn.w}, ToBullet(collider->WorldBounds().center)));
      }
      // The vector's unique_ptr takes over the shape that ShapeOf has allocated; Bullet itself
      // keeps only a plain pointer.
      object.setCollisionShape(shapes.emplace_back(ShapeOf(collider)).get());
      world.addCollisionObject(&object);
    }
    // Rebuilds the tree once everything is in, as a tree grown by single insertions may be less
    // balanced.
    broadphase.optimize();
  }

  bool Hits(const Ray& ray) const {
    // Bullet casts between two points and not along a direction, so the far end is set at
    // RayLength.
    btCollisionWorld::ClosestRayResultCallback hit(ToBullet(ray.origin), ToBullet(ray.At(RayLength)));
    world.rayTest(hit.m_rayFromWorld, hit.m_rayToWorld, hit);
    return hit.hasHit();
  }

 private:
  static btCollisionShape* ShapeOf(Ref<Collider> collider) {
    // Bullet wants half extents: a box of 2 by 4 by 6 is passed as 1, 2, 3.
    if (const auto box = collider.As<BoxCollider>()) return new btBoxShape(ToBullet(box->Size() / 2.0f));
    if (const auto post = collider.As<CapsuleCollider>()) {
      // Bullet measures a capsule's height between the centres of its caps: radius 0.5 and height
      // 2 leave 1.
      return new btCapsuleShape(post->Radius(), post->Height() - 2 * post->Radius());
    }
    const auto points = collider->WorldSurface().triangles.points;
    // Bullet copies the points, so the local list may go. It reads three floats at each stride of
    // sizeof(Vec3), and there must be at least one point. The hull fills any hollows in the mesh.
    return new btConvexHullShape(&points[0].x, static_cast<int>(points.size()), sizeof(Vec3));
  }

  // Members are destroyed from the last to the first. The world comes last because its destructor
  // still uses the objects, the broadphase and the dispatcher, which therefore have to outlive it.
  std::vector<std::unique_ptr<btCollisionShape>> shapes;
  // A deque, because the world keeps pointers to the objects and emplace_back on a deque does not
  // move those already there.
  std::deque<btCollisionObject> objects;
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  btCollisionWorld world{&dispatcher, &broadphase, &configuration};
};

template <class Hits>
void MeasureRays(benchmark::State& state, Hits hits) {
  const std::vector<Ray> rays = ThousandRays();
  // One untimed round that also reports how many of the thousand rays hit.
  state.counters["hits"] = static_cast<double>(std::ranges::count_if(rays, hits));
  const AllocationCounter counter(state);
  for (auto _ : state) benchmark::DoNotOptimize(std::ranges::count_if(rays, hits));
}

void ThousandRaysInBulletAlone(benchmark::State& state) {
  const BareWorld world(*FreshStage());
  MeasureRays(state, [&](const Ray& ray) { return world.Hits(ray); });
  Frame::Shutdown();
}
BENCHMARK(ThousandRaysInBulletAlone)->Unit(benchmark::kMicrosecond);

void ThousandRaysInTheEngine(benchmark::State& state) {
  FreshStage();
  MeasureRays(state, [](const Ray& ray) { return bool(Physics::Raycast(ray, RayLength, {Town::Ground, Side::Both})); });
  Frame::Shutdown();
}
BENCHMARK(ThousandRaysInTheEngine)->Unit(benchmark::kMicrosecond);

// From the top of the yard's containers to the far end of the street, with the frames that it takes.
void APathAcrossTheStage(benchmark::State& state) {
  FreshStage();
  for (auto _ : state) {
    const Task<Path> search = Navigation::FindPath(Town::Origin + Vec3(35, 2.6f, 17), Town::Origin + Vec3(0, 0, 160));
    int frames = 0;
    // The search gets on while frames run; a frame length of 0 lets it do so without moving the
    // simulation's time.
    for (; !search.IsDone(); ++frames) Frame::Run(0);
    // A partial path stops short of the goal, so it counts as a failure just like an empty one.
    if (search.Result().corners.empty() || search.Result().isPartial) state.SkipWithError("there is no way");
    state.counters["frames"] = frames;
    state.counters["corners"] = static_cast<double>(search.Result().corners.size());
  }
  Frame::Shutdown();
}
// Wall-clock time also takes in work done on other threads, which the main thread's processor time
// would miss.
BENCHMARK(APathAcrossTheStage)->UseRealTime()->Unit(benchmark::kMicrosecond);

void CuttingOutAnObstacle(benchmark::State& state) {
  FreshStage();
  // The result is dropped; the call puts navigation to use once before the timing starts.
  Navigation::NearestPoint(Town::Origin, 1);
  const Ref<NavigationObstacle> chest = SceneObject::Create("Chest")->Add<NavigationObstacle>();
  chest->object->SetPosition(Town::Origin + Vec3(2.5f, 0, 55));
  for (auto _ : state) {
    // Passes take turns between removing the obstacle and putting it back, so the time is the mean
    // of the two.
    chest->SetEnabled(!chest->IsEnabled());
    Frame::Run(0);
  }
  Frame::Shutdown();
}
BENCHMARK(CuttingOutAnObstacle)->Unit(benchmark::kMicrosecond);

void BakingTheStagesPaths(benchmark::State& state) {
  const Ref<SceneObject> colliders = FreshStage();
  // The counter is overwritten in each pass and ends up with the size of the last bake.
  for (auto _ : state) state.counters["bytes"] = static_cast<double>(BakePathMesh(*colliders, {}).size());
  Frame::Shutdown();
}
BENCHMARK(BakingTheStagesPaths)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
