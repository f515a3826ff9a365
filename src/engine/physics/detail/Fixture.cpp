/*
 * Keeps a collider's presence in physics in line with the scene. The Mark methods only set flags
 * and queue the fixture; Refresh does the work later. It lets a fixture that has merely moved
 * Follow, and takes any other out and in again through Leave and Join. While `solid` is null, the
 * fixture is in no tree and has neither body nor obstacle.
 */
#include "engine/physics/detail/Fixture.h"

#include "engine/base/Log.h"
#include "engine/physics/detail/PhysicsWorld.h"
#include "engine/scene/LayerMatrix.h"

namespace Qel::Detail {
namespace {

// A world scale varies in its last digits while its object rotates.
bool IsSameScale(const Vec3& a, const Vec3& b) {
  // Relative to `a`: at a scale of 2, a difference of 0.0001 passes and one of 0.001 doesn't.
  // Refresh stores a scale only when it rejoins, so small drifts can't add up unnoticed.
  constexpr float Tolerance = 1e-4f;
  return glm::all(glm::lessThanEqual(glm::abs(a - b), glm::abs(a) * Tolerance));
}

}  // namespace

Fixture::Fixture(Collider& collider, PhysicsWorld& world)
    : world(world), collider(&collider), serial(world.Add(*this)) {
  MarkChanged();
}

Fixture::~Fixture() {
  Leave();
  world.Remove(*this);
}

void Fixture::MarkMoved() {
  isStale = true;
  world.RefreshLater(*this);
}

void Fixture::MarkChanged() {
  hasChanged = true;
  MarkMoved();
}

// With the pointer cleared, the Leave to come won't detach from a body that is gone, and Join
// looks for a body afresh.
void Fixture::LoseBody() {
  body = nullptr;
  MarkChanged();
}

void Fixture::Refresh() {
  if (!std::exchange(isStale, false)) return;
  const SceneObject& object = *collider->object;
  const Vec3 newScale = object.WorldScale();
  const RigidPose newPose{object.PointToWorld(collider->Center()), object.Rotation()};

  // The exchange stands first so that the flag is cleared in every case. An invalid pose also goes
  // this way: Leave takes the fixture out, Join declines it, and each later move tries again.
  if (std::exchange(hasChanged, false) || !solid || !IsSameScale(scale, newScale) || !IsValid(newPose)) {
    Leave();
    scale = newScale;
    pose = newPose;
    Join();
  } else if (std::exchange(pose, newPose) != newPose) {
    Follow();
  }
}

void Fixture::Join() {
  ColliderShape shape = collider->ScaledShape(scale);
  if (!IsValid(shape) || !IsValid(pose)) {
    if (!std::exchange(hasWarned, true)) {
      Log::Warning("{}: left out of physics: {}", collider->Describe(),
                   IsValid(pose) ? "its shape has no size or makes no sense" : "it is at infinity");
    }
    return;
  }
  solid = std::make_unique<Solid>(std::move(shape));
  solid->ForBullet().setUserPointer(this);
  UpdateBounds();
  // Leave relies on these copies to find the tree and the trigger list that the fixture was put
  // into, even if the object has changed since.
  layer = collider->object->Layer();
  metLayers = LayerMatrix::CollidingWith(layer);
  side = collider->object->WorldSide();
  isTrigger = collider->IsTrigger();
  leaf = world.trees.Insert(*this, layer, bounds);
  if (isTrigger) world.touches.AddTrigger(*this);

  body = Body::Of(collider->AttachedBody().Get());
  if (body) {
    body->Attach(*this);
  } else if (!isTrigger) {
    obstacle = world.dynamics.AddObstacle(*this);
  }
}

// The shape goes last, because the body or the obstacle uses it until it is removed.
void Fixture::Leave() {
  if (!solid) return;
  if (body) std::exchange(body, nullptr)->Detach(*this);
  if (obstacle) world.dynamics.RemoveObstacle(std::move(obstacle));
  if (isTrigger) world.touches.RemoveTrigger(*this);
  world.trees.Remove(leaf, layer);
  solid.reset();
}

void Fixture::UpdateBounds() {
  bounds = BoundsOf(solid->ForBullet(), pose);
  placedAfter = world.touches.ReportedSteps();
}

void Fixture::Follow() {
  UpdateBounds();
  world.trees.Move(leaf, layer, bounds);
  if (obstacle) world.dynamics.MoveObstacle(*obstacle, pose);
}

RaycastHit Fixture::Raycast(const Ray& ray, float reach) const {
  // The scale is already in the shape, so this only shifts and rotates the ray, and the distance
  // holds in both spaces.
  std::optional<Impact> impact =
      solid->Raycast({pose.ToLocal(ray.origin), glm::conjugate(pose.rotation) * ray.direction}, reach);
  if (!impact) return {};
  return {collider, ray.At(impact->distance), pose.rotation * impact->normal, impact->distance};
}

RaycastHit Fixture::Hit(const std::optional<Impact>& impact) const {
  return impact ? RaycastHit{collider, impact->point, impact->normal, impact->distance} : RaycastHit{};
}

}  // namespace Qel::Detail
