#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/physics/Physics.h"
#include "examples/walk/Town.h"

namespace Qel {

// Trails its target as if on a leash, so it swings behind whoever walks away from it, and keeps out of walls.
class FollowCamera : public Component {
 public:
  void Fields(FieldVisitor& f) override { f("target", target); }

  void LateStep() override {
    const Vec3 before = pivot;
    pivot = Lerp(pivot, WantedPivot(), 1 - std::exp(-Eagerness * Time::Delta()));
    yaw += Degrees(glm::dot(pivot - before, FromEuler({0, yaw, 0}) * Axis::Right) / LeashLength);

    const Quat rotation = FromEuler({Pitch, yaw, 0});
    const Ray back{pivot, rotation * -Axis::Forward};
    const RaycastHit wall = Physics::SphereCast(back, Clearance, Distance, {Town::Ground, *object});
    distance = std::min(wall ? wall.distance : Distance, distance + RetreatSpeed * Time::Delta());
    object->SetPose(back.At(distance), rotation);
  }

 private:
  static constexpr float Height = 1.75f, Distance = 6, Pitch = 11, Clearance = 0.35f;
  static constexpr float Eagerness = 7, LeashLength = 3.5f, RetreatSpeed = 4;

  void OnStart() override { pivot = WantedPivot(); }
  Vec3 WantedPivot() const { return target->Position() + Axis::Up * Height; }

  Ref<SceneObject> target;
  Vec3 pivot;
  float yaw = 0;
  float distance = Distance;
};

const Registered<FollowCamera> registeredCamera;

}  // namespace Qel
