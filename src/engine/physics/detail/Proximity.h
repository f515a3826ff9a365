#pragma once

#include "engine/physics/detail/Solid.h"

// How near two shapes are, or come. All of it rests on the distance between two convex shapes.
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

// What a sweep makes of a solid that it touches before it has moved.
enum class AtStart { Skip, Report };

Bounds BoundsOf(const btCollisionShape& shape, const RigidPose& pose);
inline Bounds BoundsOf(const Convex& convex) { return BoundsOf(convex.shape, convex.pose); }

bool Overlaps(const Convex& convex, const PlacedSolid& other);
// Two surfaces of triangles never do.
bool Overlaps(const PlacedSolid& a, const PlacedSolid& b);
Vec3 ClosestPoint(const PlacedSolid& placed, const Vec3& point);
std::optional<Impact> Sweep(const Convex& moving, const Vec3& direction, float reach, const PlacedSolid& other,
                            AtStart atStart);

}  // namespace Qel::Detail
