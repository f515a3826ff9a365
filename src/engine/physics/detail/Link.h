#pragma once

#include "engine/physics/Joint.h"
#include "engine/physics/detail/Body.h"

namespace Qel::Detail {

// The physics world's record of an enabled Joint, which owns it. It is in effect while both bodies are in Bullet's
// world.
class Link {
 public:
  Link(Joint& joint, PhysicsWorld& world);
  ~Link();
  Link(const Link&) = delete;
  Link& operator=(const Link&) = delete;

  void BeforeStep();
  // `body` is about to leave Bullet's world.
  void ReleaseFrom(Body& body);

 private:
  void Release();

  Joint& joint;
  PhysicsWorld& world;
  std::optional<RigidPose> socket;  // in the connected body's space
  std::unique_ptr<btGeneric6DofSpring2Constraint> constraint;
};

}  // namespace Qel::Detail
