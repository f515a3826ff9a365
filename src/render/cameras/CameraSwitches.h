#pragma once

#include "engine/cameras/CameraBrain.h"
#include "engine/physics/ContactListeners.h"

// Components with which a scene or a template decides when and how the brain goes to a virtual camera.
namespace Qel {

// The GameManager's brain, or in a scene without one the first brain. May be empty.
Ref<CameraBrain> MainCameraBrain();

// Raises a virtual camera while a chosen object is inside the trigger on its object.
class VcamSwitcher final : public Component, public ITriggerListener {
 public:
  void Fields(FieldVisitor& f) override;
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerStay(Collider& other) override { OnTriggerEnter(other); }
  void OnTriggerExit(Collider& other) override;

  void SwitchCamera();
  void RestoreCamera();

 private:
  void OnStart() override { brain = MainCameraBrain(); }

  Ref<VirtualCamera> vcam;
  Ref<SceneObject> targetObject;  // if it is set, only it and its children switch
  LayerMask targetLayerMask;      // else these layers do. They alone switch back
  int targetPriority = 200;
  CameraBlend inBlend;
  bool restoreOriginBlendStyle = true;
  CameraBlend outBlend;
  Ref<SceneObject> effectRoot;  // shown while switched

  Ref<CameraBrain> brain;
  CameraBlend originBlend;
  bool cameraSwitched = false;
};

// Gives the virtual camera on or below its object blends of its own. It writes an entry of the brain's table when it is
// enabled and another when it is disabled; the first scene keeps the entries 0 and 1 free for that.
class OverrideCameraBlend final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

 private:
  struct OverrideBlend {
    void Fields(FieldVisitor& f);

    bool isEnable;
    size_t customBlendsIndex;
    CameraBlend blend;
  };

  void OnCreate() override;
  void OnEnable() override { Write(inOverrideBlend, &CameraBrain::CustomBlend::to); }
  void OnDisable() override { Write(outOverrideBlend, &CameraBrain::CustomBlend::from); }
  void Write(const OverrideBlend& source, std::string CameraBrain::CustomBlend::* end) const;

  OverrideBlend inOverrideBlend{true, 0, {BlendStyle::Cut, 0}};
  OverrideBlend outOverrideBlend{true, 1, {BlendStyle::EaseInOut, 1}};

  std::string cameraName;
  Ref<CameraBrain> brain;
};

}  // namespace Qel
