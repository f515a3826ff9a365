/*
 * Two components change how the camera brain moves between virtual cameras. VcamSwitcher reacts to
 * a trigger by raising its camera's priority and replacing the brain's default blend until the
 * target leaves. OverrideCameraBlend leaves priorities alone and writes its camera's name into the
 * brain's table of custom blends. Both look the brain up once, and their event handlers do nothing
 * without one.
 */
#include "render/cameras/CameraSwitches.h"

#include "engine/fields/Fields.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Search.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

const Registered<VcamSwitcher, OverrideCameraBlend> registered;

}  // namespace

Ref<CameraBrain> MainCameraBrain() {
  return GameManager::I() ? GameManager::I()->cameraBrain : FindObjectOfType<CameraBrain>();
}

void VcamSwitcher::Fields(FieldVisitor& f) {
  f("vcam", vcam);
  f("targetObject", targetObject);
  f("targetLayerMask", targetLayerMask);
  f("targetPriority", targetPriority);
  f("inBlend", inBlend);
  f("restoreOriginBlendStyle", restoreOriginBlendStyle);
  f("outBlend", outBlend);
  f("effectRoot", effectRoot);
}

void VcamSwitcher::OnTriggerEnter(Collider& other) {
  // OnTriggerStay calls this again and again. A second switch would store inBlend as originBlend,
  // and the brain's own blend would be lost.
  if (!brain || cameraSwitched) return;
  if (targetObject ? other.object->IsBelow(*targetObject) : targetLayerMask.Contains(other.object->Layer()))
    SwitchCamera();
}

void VcamSwitcher::OnTriggerExit(Collider& other) {
  if (brain && cameraSwitched && targetLayerMask.Contains(other.object->Layer())) RestoreCamera();
}

void VcamSwitcher::SwitchCamera() {
  cameraSwitched = true;
  vcam->SetPriority(targetPriority);
  originBlend = std::exchange(brain->defaultBlend, inBlend);
  if (effectRoot) effectRoot->SetActive(true);
}

void VcamSwitcher::RestoreCamera() {
  cameraSwitched = false;
  vcam->SetPriority(0);
  brain->defaultBlend = restoreOriginBlendStyle ? originBlend : outBlend;
  if (effectRoot) effectRoot->SetActive(false);
}

void OverrideCameraBlend::OverrideBlend::Fields(FieldVisitor& f) {
  f("isEnable", isEnable);
  f("customBlendsIndex", customBlendsIndex);
  // Called directly, so the blend's fields stand beside the two above and not under a name of
  // their own.
  blend.Fields(f);
}

void OverrideCameraBlend::Fields(FieldVisitor& f) {
  f("inOverrideBlend", inOverrideBlend);
  f("outOverrideBlend", outOverrideBlend);
}

void OverrideCameraBlend::OnCreate() {
  // Inactive cameras count too, as the camera may still be switched off at this point.
  if (const auto camera = object->GetInChildren<VirtualCamera>(Inactive::Include)) cameraName = camera->object->name;
  brain = MainCameraBrain();
}

void OverrideCameraBlend::Write(const OverrideBlend& source, std::string CameraBrain::CustomBlend::* end) const {
  if (!brain || cameraName.empty() || !source.isEnable || source.customBlendsIndex >= brain->customBlends.size())
    return;
  CameraBrain::CustomBlend& entry = brain->customBlends[source.customBlendsIndex];
  // Replaces the whole entry, so no name from an earlier write stays at the other end. By default,
  // enabling fills entry 0 with a cut to the camera, and disabling fills entry 1 with an ease away
  // from it.
  entry = {.blend = source.blend};
  entry.*end = cameraName;
}

}  // namespace Qel
