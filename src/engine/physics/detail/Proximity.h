#pragma once

#include "engine/physics/detail/Solid.h"

// Distance, overlap and sweep tests. All are built on the distance between two convex shapes.
namespace Qel::Detail {

struct Convex {
  const btConvexShape& shape;
  RigidPose pose;
};

struct PlacedSolid {
  // Empty for triangles.
  std::optional<Convex> AsConvex() const;

  const Solid& solid;
  RigidPose pose;
};

// How a sweep treats a solid that it already touches at its start.
enum class AtStart { Skip, Report };

Bounds BoundsOf(const btCollisionShape& shape, const RigidPose& pose);
inline Bounds BoundsOf(const Convex& convex) { return BoundsOf(convex.shape, convex.pose); }

bool Overlaps(const Convex& convex, const PlacedSolid& other);
// Two triangle meshes never count as overlapping.
bool Overlaps(const PlacedSolid& a, const PlacedSolid& b);
Vec3 ClosestPoint(const PlacedSolid& placed, const Vec3& point);
std::optional<Impact> Sweep(const Convex& moving, const Vec3& direction, float reach, const PlacedSolid& other,
                            AtStart atStart);

}  // namespace Qel::Detail
