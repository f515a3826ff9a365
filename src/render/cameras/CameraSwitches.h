#pragma once

#include "engine/cameras/CameraBrain.h"
#include "engine/physics/ContactListeners.h"

// Components that let a scene or a template decide when and how the camera brain switches to a virtual camera.
namespace Qel {

// Returns the GameManager's brain, or the scene's first brain if there is no GameManager. May be empty.
Ref<CameraBrain> MainCameraBrain();

// Raises the priority of a virtual camera while a chosen object is inside the trigger on its object.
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
  Ref<SceneObject> targetObject;  // if set, only this object and its children switch the camera
  LayerMask targetLayerMask;      // otherwise these layers do. Only these layers switch it back
  int targetPriority = 200;
  CameraBlend inBlend;
  bool restoreOriginBlendStyle = true;
  CameraBlend outBlend;
  Ref<SceneObject> effectRoot;  // shown while switched

  Ref<CameraBrain> brain;
  CameraBlend originBlend;
  bool cameraSwitched = false;
};

// Overrides the blends to and from the virtual camera on or below its object. It writes one entry of the brain's blend
// table when it is enabled, and another when it is disabled. The first scene reserves entries 0 and 1 for this.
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
