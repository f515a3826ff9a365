// Small camera components that only scenes and templates name.

#include "engine/cameras/CameraBrain.h"
#include "engine/fields/Fields.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"

namespace Qel {

// Shows the running blend of a brain as fields, for a developer who inspects the scene.
class CameraBlendListViewer final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("brain", brain);
    f("prevCam", prevCam);
    f("currentCam", currentCam);
    f("blendStyle", blendStyle);
    f("duration", duration);
    f("blendRate", blendRate);
  }

  void FrameStep() override {
    if (!brain) return;
    const auto blend = brain->ActiveBlend().value_or(CameraBrain::RunningBlend{nullptr, brain->ActiveCamera(), 0, 1});
    prevCam = blend.from;
    currentCam = blend.to;
    blendStyle = brain->defaultBlend.style;
    duration = blend.duration;
    blendRate = blend.weight;
  }

 private:
  void OnCreate() override {
    if (!brain) brain = object->Get<CameraBrain>();
  }

  Ref<CameraBrain> brain;
  Ref<VirtualCamera> prevCam;
  Ref<VirtualCamera> currentCam;
  BlendStyle blendStyle = BlendStyle::Cut;
  float duration = 0;
  float blendRate = 1;
};

// Copies the lens and the rendering switches of one camera to another, each when it changes.
class LinkCamera final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("srcCam", srcCam);
    f("dstCam", dstCam);
  }

  void LateStep() override {
    if (!srcCam || !dstCam) return;
    Copy(&Camera::fieldOfView, fieldOfView);
    Copy(&Camera::nearClip, nearClip);
    Copy(&Camera::farClip, farClip);
    Copy(&Camera::hdr, hdr);
    Copy(&Camera::antiAliasing, antiAliasing);
    Copy(&Camera::renderScale, renderScale);
  }

 private:
  template <class T>
  void Copy(T Camera::* field, T& lastCopied) {
    if (lastCopied != *srcCam.*field) *dstCam.*field = lastCopied = *srcCam.*field;
  }

  Ref<Camera> srcCam;
  Ref<Camera> dstCam;
  float fieldOfView = 0;
  float nearClip = 0;
  float farClip = 0;
  bool hdr = false;
  AntiAliasing antiAliasing = AntiAliasing::None;
  float renderScale = 0;
};

// Reads a lens that a clip stores in its object's scale: x is the near plane, y the far plane, z the field of view.
class MayaCameraConverter final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("targetCamera", targetCamera);
    f("targetVirtualCamera", targetVirtualCamera);
  }

  void LateStep() override {
    const Vec3 scale = object->LocalScale();
    if (Approximately(scale, Vec3(1))) return;
    object->SetLocalScale(Vec3(1));
    const Lens lens{.fieldOfView = scale.z, .nearClip = scale.x, .farClip = scale.y};
    if (targetCamera) lens.ApplyTo(*targetCamera);
    if (targetVirtualCamera) targetVirtualCamera->lens = lens;
  }

 private:
  Ref<Camera> targetCamera;
  Ref<VirtualCamera> targetVirtualCamera;
};

// Turns its object with the mouse.
class CameraRotate final : public Component {
 public:
  void FrameStep() override {
    constexpr float DegreesPerPixel = 0.1f;
    const Vec2 turn = Input::I()->MouseDelta() * DegreesPerPixel;
    object->SetLocalRotation(FromEuler(ToEuler(object->LocalRotation()) + Vec3(-turn.y, turn.x, 0)));
  }
};

const Registered<CameraBlendListViewer, LinkCamera, MayaCameraConverter, CameraRotate> registered;

}  // namespace Qel
