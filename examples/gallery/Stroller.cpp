#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/render/SkinnedMeshRenderer.h"

namespace Qel {

// Walks the figure round an ellipse about the place where it starts, by turning its bones, and lets it blink.
class Stroller : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("radii", radii);
    f("lapSeconds", lapSeconds);
    f("startDegrees", startDegrees);
  }

  void FrameStep() override {
    const auto seconds = static_cast<float>(Time::Now());
    const float angle = Radians(startDegrees) + 2 * Pi * seconds / lapSeconds;
    object->SetPose(centre + Vec3(radii.x * std::sin(angle), 0, radii.y * std::cos(angle)),
                    LookRotation({radii.x * std::cos(angle), 0, -radii.y * std::sin(angle)}));

    const float stride = 2 * Pi * seconds / StrideSeconds;
    Swing("Left", stride, -1);
    Swing("Right", stride + Pi, 1);
    Bone("Hips").SetLocalPosition(hipsAtRest + Axis::Up * (Bounce * (std::cos(2 * stride) - 1)));
    Turn("Chest", {4, -12 * std::sin(stride), 0});
    Turn("Head", {-8 + 3 * std::sin(2 * stride), 9 * std::sin(stride), 0});
    object->Get<SkinnedMeshRenderer>()->SetBlendShapeWeight(0, Repeat(seconds, BlinkEvery) < BlinkSeconds ? 100 : 0);
  }

 private:
  static constexpr float StrideSeconds = 1.1f;
  static constexpr float Bounce = 0.025f;
  static constexpr float BlinkEvery = 2.7f;
  static constexpr float BlinkSeconds = 0.12f;

  void OnStart() override {
    centre = object->Position();
    hipsAtRest = Bone("Hips").LocalPosition();
  }

  void Swing(const std::string& side, float phase, float outwards) {
    Turn(side + "Thigh", {-8 - 26 * std::sin(phase), 0, 3 * outwards});
    Turn(side + "Shin", {8 + 45 * std::max(std::cos(phase + 0.5f), 0.0f), 0, 0});
    Turn(side + "Arm", {32 * std::sin(phase), 0, 14 * outwards});
    Turn(side + "Forearm", {-50 + 22 * std::sin(phase), 0, 0});
  }

  SceneObject& Bone(std::string_view name) const { return *object->FindDeepChild(name); }
  void Turn(std::string_view bone, const Vec3& degrees) { Bone(bone).SetLocalRotation(FromEuler(degrees)); }

  Vec2 radii{1, 1};
  float lapSeconds = 8;
  float startDegrees = 0;
  Vec3 centre;
  Vec3 hipsAtRest;
};

const Registered<Stroller> registered;

}  // namespace Qel
