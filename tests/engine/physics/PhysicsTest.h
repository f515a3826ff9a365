/*
 * Gives physics tests a fixture that builds objects around one collider or body and advances the
 * engine by whole physics steps. Make places the object before it adds the component, and MakeBody
 * puts a Rigidbody beside a collider.
 */
#pragma once

#include "engine/frame/Time.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "tests/support/EngineTest.h"

namespace Qel {

// The tolerance bounds the length of the difference, not each axis.
MATCHER_P2(IsNear, expected, tolerance, "") {
  *result_listener << arg.x << ", " << arg.y << ", " << arg.z;
  return glm::distance(arg, expected) <= tolerance;
}

class PhysicsTest : public EngineTest {
 protected:
  template <class Kind>
  static Ref<Kind> Make(const Vec3& position, std::string name = "Thing", Ref<SceneObject> parent = nullptr) {
    const Ref<SceneObject> object = SceneObject::Create(std::move(name), parent);
    object->SetPosition(position);
    return object->Add<Kind>();
  }
  // Its top is at height 0.
  static Ref<BoxCollider> MakeFloor() {
    const Ref<BoxCollider> floor = Make<BoxCollider>({0, -0.5f, 0}, "Floor");
    floor->SetSize({200, 1, 200});
    return floor;
  }
  template <class Kind = SphereCollider>
  static Ref<Rigidbody> MakeBody(const Vec3& position, std::string name = "Body") {
    return Make<Kind>(position, std::move(name))->object->template Add<Rigidbody>();
  }

  // Makes each frame as long as a fixed step, so that frames and steps keep pace.
  void RunSteps(int count = 1) { RunFrames(count, Time::FixedDelta()); }

  const QueryFilter everything{LayerMask::All(), Side::Both};
};

}  // namespace Qel
