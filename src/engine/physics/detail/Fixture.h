#pragma once

#include "engine/base/Recycled.h"
#include "engine/physics/Collider.h"
#include "engine/physics/detail/ColliderTrees.h"
#include "engine/physics/detail/Proximity.h"

namespace Qel::Detail {

class Body;
class PhysicsWorld;

inline bool SidesMeet(Side a, Side b) { return a == b || a == Side::Both || b == Side::Both; }

// The physics world's record of an enabled collider, which owns it. It is updated from the scene only when a query or a
// step needs it, so a hit box on a bone may move many times at the cost of one update.
struct Fixture : RecycledObject {
  Fixture(Collider& collider, PhysicsWorld& world);
  ~Fixture();
  Fixture(const Fixture&) = delete;
  Fixture& operator=(const Fixture&) = delete;

  // From a shape that Bullet names; null for a compound or a single triangle.
  static const Fixture* Of(const btCollisionShape& shape) { return static_cast<Fixture*>(shape.getUserPointer()); }

  void MarkMoved();
  void MarkChanged();
  void Refresh();
  // Its body is about to go.
  void LoseBody();

  // By layers, sides and bodies, wherever they are.
  bool CollidesWith(const Fixture& other) const {
    return metLayers.Contains(other.layer) && SidesMeet(side, other.side) && (!body || body != other.body);
  }
  PlacedSolid Placed() const { return {*solid, pose}; }
  RaycastHit Raycast(const Ray& ray, float reach) const;
  RaycastHit Hit(const std::optional<Impact>& impact) const;

  PhysicsWorld& world;
  const Ref<Collider> collider;
  const int serial;  // counts up through all fixtures: events come in its order

  std::unique_ptr<Solid> solid;  // null while it takes no part
  RigidPose pose;
  Bounds bounds;
  int placedAfter = 0;  // how many steps' touches had been reported when its pose or shape last changed
  int layer = 0;
  LayerMask metLayers;
  Side side = Side::Both;
  bool isTrigger = false;
  Body* body = nullptr;
  bool isStale = false;
  std::vector<Fixture*>* queue = nullptr;  // the world's list of stale fixtures in which it waits

 private:
  void Join();
  void Leave();
  void Follow();
  void UpdateBounds();

  bool hasChanged = false;
  bool hasWarned = false;
  Vec3 scale;
  ColliderTrees::Leaf* leaf = nullptr;
  std::unique_ptr<btCollisionObject> obstacle;  // what it is to Bullet if it is solid and has no body
};

}  // namespace Qel::Detail
