/*
 * Moves a figure along a circle at a fixed speed and shuts its eyes at intervals. OnStart takes
 * the starting place as the centre, finds the eyes and starts the walk; after that each frame
 * works out pose and blink from the time alone.
 */
#include "engine/animation/Animator.h"
#include "engine/frame/Time.h"
#include "engine/render/SkinnedMeshRenderer.h"

namespace Qel {

// Walks a figure round a circle about the place where it starts, and lets it blink.
class Stroller : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("radius", radius);
    f("startDegrees", startDegrees);
    f("renderingLayers", renderingLayers);
  }

  void FrameStep() override {
    const auto seconds = static_cast<float>(Time::Now());
    // Distance over radius is the angle in radians: with a radius of 2.2 the figure turns by 0.5,
    // about 29 degrees, in a second. The radius must not be 0.
    const Quat turn = AngleAxis(startDegrees + Degrees(Speed * seconds / radius), Axis::Up);
    object->SetPose(centre + turn * Axis::Forward * radius, LookRotation(turn * Axis::Right));

    // The eyes are shut for the last 0.12 seconds of each 2.7, so from 2.58 on.
    const float closed = Repeat(seconds, BlinkEvery) > BlinkEvery - BlinkSeconds ? 100 : 0;
    for (const size_t eye : EyeClosingShapes) eyes->SetBlendShapeWeight(eye, closed);
  }

 private:
  static constexpr float Speed = 1.1f;
  static constexpr float BlinkEvery = 2.7f;
  static constexpr float BlinkSeconds = 0.12f;
  static constexpr size_t EyeClosingShapes[] = {0, 1};

  void OnStart() override {
    centre = object->Position();
    eyes = object->FindChild("Eyes")->Get<SkinnedMeshRenderer>();
    for (const Ref<Renderer>& part : object->GetAllInChildren<Renderer>()) part->renderingLayerMask = renderingLayers;
    Animator& animator = *object->Get<Animator>();
    animator.SetFloat("blend_move_front", Speed);
    animator.Play("walk");
  }

  float radius = 1;
  float startDegrees = 0;
  uint32_t renderingLayers = 1;
  Vec3 centre;
  Ref<SkinnedMeshRenderer> eyes;
};

const Registered<Stroller> registered;

}  // namespace Qel
