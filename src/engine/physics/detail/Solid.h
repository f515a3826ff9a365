#pragma once

#include <memory>
#include <optional>

#include "engine/base/Recycled.h"
#include "engine/physics/detail/Bullet.h"

namespace Qel::Detail {

// Whether it has a size, is finite, and has all the points that its indices name.
bool IsValid(const ColliderShape& shape);
// `shape` must be valid.
TriangleShape Triangulate(const ColliderShape& shape);

// Bullet rounds a box's edges by 4 cm, which callers that keep colliders 1 cm apart would notice.
struct SharpBox : btBoxShape {
  explicit SharpBox(const Vec3& halfSize);
};

// How far a ray or a shape came, and what it met there.
struct Impact {
  float distance = 0;
  Vec3 point;
  Vec3 normal;
};

// A valid shape, with the data that Bullet and raycasts need. A fixture owns it.
class Solid : public RecycledObject {
 public:
  explicit Solid(ColliderShape shape);
  Solid(const Solid&) = delete;
  Solid& operator=(const Solid&) = delete;

  btCollisionShape& ForBullet() const { return *bullet; }
  // In its own space, and exact: Bullet's rays at convex shapes end up to a centimetre off.
  std::optional<Impact> Raycast(const Ray& ray, float reach) const;

  const ColliderShape shape;

 private:
  void Build(const BoxShape& box);
  void Build(const CapsuleShape& capsule);
  void Build(const HullShape& hull);
  void Build(const TriangleShape& triangles);

  RecycledVector<Plane> faces;  // of a box or a hull
  std::unique_ptr<btTriangleMesh> mesh;
  std::unique_ptr<btCollisionShape> bullet;
};

}  // namespace Qel::Detail
