#pragma once

#include <limits>
#include <span>

#include "engine/physics/RaycastHit.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// Which triggers a query sees.
enum class Triggers {
  OnTargetLayers,  // those that the game's LayerMatrix names: hit boxes, but no volumes and no search spheres
  None,
  All,
};

// Which colliders a query sees: those on `layers`, of the asker's side and of the stage. Side::Both sees all sides.
struct QueryFilter {
  QueryFilter(LayerMask layers, Side side, Triggers triggers = Triggers::OnTargetLayers)
      : layers(layers), side(side), triggers(triggers) {}
  QueryFilter(LayerMask layers, const SceneObject& asker, Triggers triggers = Triggers::OnTargetLayers)
      : QueryFilter(layers, asker.WorldSide(), triggers) {}

  LayerMask layers;
  Side side;
  Triggers triggers;
};

struct RaycastCommand {
  Ray ray;
  float maxDistance;
  QueryFilter filter;
};

struct OrientedBox {
  Vec3 center;
  Vec3 halfSize;
  Quat rotation;
};

// Queries against the colliders at their objects' current poses. None allocates. Those that take a buffer return the
// part that they filled; casts fill it with the nearest hits, nearest first. A direction need not be normalised. A zero
// direction, or any value that is not finite, hits nothing.
namespace Physics {

inline constexpr float Unlimited = std::numeric_limits<float>::max();

Vec3 Gravity();

// A ray doesn't report a collider that it starts in.
RaycastHit Raycast(const Ray& ray, float maxDistance, const QueryFilter& filter);
std::span<RaycastHit> RaycastAll(const Ray& ray, float maxDistance, const QueryFilter& filter,
                                 std::span<RaycastHit> buffer);
RaycastHit Linecast(const Vec3& from, const Vec3& to, const QueryFilter& filter);
// Produces one hit for each command. Large batches run on all cores.
void RaycastBatch(std::span<const RaycastCommand> commands, std::span<RaycastHit> hits);

// This one skips what the sphere overlaps at its start.
RaycastHit SphereCast(const Ray& ray, float radius, float maxDistance, const QueryFilter& filter);
// This one reports it, at the ray's origin and distance 0.
std::span<RaycastHit> SphereCastAll(const Ray& ray, float radius, float maxDistance, const QueryFilter& filter,
                                    std::span<RaycastHit> buffer);

std::span<Ref<Collider>> OverlapSphere(const Vec3& center, float radius, const QueryFilter& filter,
                                       std::span<Ref<Collider>> buffer);
std::span<Ref<Collider>> OverlapBox(const OrientedBox& box, const QueryFilter& filter, std::span<Ref<Collider>> buffer);

}  // namespace Physics
}  // namespace Qel
