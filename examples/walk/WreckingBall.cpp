#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/ContactListeners.h"
#include "engine/physics/Rigidbody.h"
#include "examples/walk/Walker.h"

namespace Qel {

// Swings the kinematic body of its object about its x axis, and pushes over the walkers that its trigger meets.
class WreckingBall : public Component, public ITriggerListener {
 public:
  void Fields(FieldVisitor& f) override {
    f("swingDegrees", swingDegrees);
    f("swingSeconds", swingSeconds);
  }

  void FixedStep() override {
    phase += 2 * Pi * Time::Delta() / swingSeconds;
    object->Get<Rigidbody>()->MoveRotation(atRest * AngleAxis(swingDegrees * std::sin(phase), Axis::Right));
  }

  void OnTriggerEnter(Collider& other) override {
    const Vec3 heading = atRest * Axis::Forward * (std::cos(phase) > 0 ? -1.0f : 1.0f);
    if (const Ref<Walker> walker = other.object->Get<Walker>()) walker->PushOver(heading * PushSpeed);
  }

 private:
  static constexpr float PushSpeed = 3;

  void OnCreate() override { atRest = object->Rotation(); }

  float swingDegrees = 40;
  float swingSeconds = 3.6f;  // to and fro
  Quat atRest;
  float phase = 0;
};

const Registered<WreckingBall> registeredBall;

}  // namespace Qel
