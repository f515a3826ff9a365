#pragma once

#include <memory>

#include "engine/physics/detail/Bullet.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace Qel::Detail {

struct Fixture;

// Bullet's world of solid things, taught our layers, sides and materials. Triggers and queries never enter it. A
// contact point carries the serials of its two fixtures as its part ids. The world owns it.
class Dynamics {
 public:
  Dynamics();

  std::unique_ptr<btCollisionObject> AddObstacle(const Fixture& fixture);
  void MoveObstacle(btCollisionObject& obstacle, const RigidPose& pose);
  void RemoveObstacle(std::unique_ptr<btCollisionObject> obstacle);

  // `layers` are those of all its parts, and `metLayers` all that these meet.
  void AddBody(btRigidBody& body, LayerMask layers, LayerMask metLayers, Side side);
  void RemoveBody(btRigidBody& body);

  btDiscreteDynamicsWorld& ForBullet() { return world; }

 private:
  struct PairFilter : btOverlapFilterCallback {
    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override;
  };

  // Wakes the sleeping bodies that touch `object`, so that they react when it is removed.
  void WakeAround(const btCollisionObject& object);

  PairFilter filter;
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  btSequentialImpulseConstraintSolver solver;
  btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
};

}  // namespace Qel::Detail
