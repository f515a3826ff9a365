#pragma once

#include <span>

#include "engine/base/Math.h"

// Enabled components with these interfaces are notified for the colliders on their own object and, if it has a
// Rigidbody, for all colliders of that body. Both sides of a pair are notified, in FrameStage::Contacts, and may change
// the scene. A collider that is disabled or destroyed raises no exit event; if it is enabled again, it enters again.
namespace Qel {

class Collider;

// One of the two is a trigger. Neither needs a Rigidbody, and neither needs to move.
class ITriggerListener {
 public:
  virtual void OnTriggerEnter(Collider& /*other*/) {}
  // In each fixed step after the first.
  virtual void OnTriggerStay(Collider& /*other*/) {}
  virtual void OnTriggerExit(Collider& /*other*/) {}

 protected:
  ~ITriggerListener() = default;
};

struct ContactPoint {
  Vec3 point;
  Vec3 normal;  // from the other collider towards the own one
};

// Two solid colliders that touch, one of them of a dynamic body. It is valid during the call.
struct Collision {
  Collider& own;
  Collider& other;
  std::span<const ContactPoint> contacts;  // none at the exit
};

class ICollisionListener {
 public:
  virtual void OnCollisionEnter(const Collision&) {}
  virtual void OnCollisionStay(const Collision&) {}
  virtual void OnCollisionExit(const Collision&) {}

 protected:
  ~ICollisionListener() = default;
};

}  // namespace Qel
