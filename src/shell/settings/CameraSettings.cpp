/*
 * Connects the tuning entries with the virtual cameras of the scene. Only the name links the two:
 * an entry finds its camera through the GameManager's index, and a camera finds its entry by
 * comparing against each entry's camera in turn.
 */
#include "shell/settings/CameraSettings.h"

#include "engine/app/Screen.h"
#include "engine/assets/Settings.h"
#include "engine/cameras/VirtualCamera.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

const RegisteredSettings<CameraSettings> registered;

}  // namespace

void CameraInfo::Fields(FieldVisitor& f) {
  f("name", name);
  f("fovPortrait", fovPortrait);
  f("fovLandscape", fovLandscape);
  f("rotationInterpolation", rotationInterpolation);
  f("rotationInterpolationByGyro", rotationInterpolationByGyro);
}

// Empty until GameManager::Setup has filled the index, or if no camera has this name.
Ref<VirtualCamera> CameraInfo::GetVirtualCamera() const { return GameManager::I()->VirtualCameraNamed(name); }

float CameraInfo::FieldOfView() const {
  // Every orientation other than Portrait takes the landscape value.
  return Screen::I()->Orientation() == ScreenOrientation::Portrait ? fovPortrait : fovLandscape;
}

void CameraSettings::LookPoint::Fields(FieldVisitor& f) {
  f("lookActionTargetRotationInterpolation", lookActionTargetRotationInterpolation);
  f("autoResetPitchInterpolation", autoResetPitchInterpolation);
  f("audienceSyncCameraRotationInterpolation", audienceSyncCameraRotationInterpolation);
  f("walkToIdleRotationSpeed", walkToIdleRotationSpeed);
  f("walkingSidewardRotationSpeed", walkingSidewardRotationSpeed);
  f("walkingBackwardRotationSpeed", walkingBackwardRotationSpeed);
  f("dashRotationSpeed", dashRotationSpeed);
  f("lockonDodgeRotationSpeed", lockonDodgeRotationSpeed);
  f("lockonMeleeAttackRotationSpeed", lockonMeleeAttackRotationSpeed);
}

// The GameManager must exist and have its camera settings assigned, since neither is checked.
const CameraSettings& CameraSettings::Current() { return *GameManager::I()->cameraSettings; }

void CameraSettings::Fields(FieldVisitor& f) {
  f("lookPoint", lookPoint);
  f("cameras", cameras);
}

const CameraInfo* CameraSettings::GetCamera(std::string_view name) const {
  // The first entry wins if a name occurs twice. The result points into `cameras`, so it is valid
  // only until that list changes.
  const auto found = std::ranges::find(cameras, name, &CameraInfo::name);
  return found == cameras.end() ? nullptr : &*found;
}

const CameraInfo* CameraSettings::GetCamera(Ref<VirtualCamera> virtualCamera) const {
  const auto found = std::ranges::find(cameras, virtualCamera, &CameraInfo::GetVirtualCamera);
  // The check for an empty camera is needed although the search has run: an entry whose camera is
  // missing yields an empty reference too, and would match.
  return !virtualCamera || found == cameras.end() ? nullptr : &*found;
}

}  // namespace Qel
