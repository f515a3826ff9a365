#pragma once

#include <string>
#include <vector>

#include "engine/object/Asset.h"
#include "engine/object/Ref.h"

namespace Qel {

class FieldVisitor;
class VirtualCamera;

// The settings of one named virtual camera.
struct CameraInfo {
  void Fields(FieldVisitor& f);

  Ref<VirtualCamera> GetVirtualCamera() const;
  // Returns the value for the current screen orientation. A negative value keeps the camera's own.
  float FieldOfView() const;

  std::string name;
  float fovPortrait = -1;
  float fovLandscape = -1;
  // The fraction of the remaining angle that the look point turns in 1/60 s.
  float rotationInterpolation = 1;
  float rotationInterpolationByGyro = 1;
};

// Names the battle's cameras, and tunes how the look point that they follow turns by itself. The GameManager holds it.
struct CameraSettings : Asset {
  // Speeds are in degrees per second. An interpolation is the fraction of the remaining distance covered in 1/60 s.
  struct LookPoint {
    void Fields(FieldVisitor& f);

    float lookActionTargetRotationInterpolation = 0;
    float autoResetPitchInterpolation = 0;
    float audienceSyncCameraRotationInterpolation = 0;
    float walkToIdleRotationSpeed = 0;
    float walkingSidewardRotationSpeed = 0;
    float walkingBackwardRotationSpeed = 0;
    float dashRotationSpeed = 0;
    float lockonDodgeRotationSpeed = 0;
    float lockonMeleeAttackRotationSpeed = 0;
  };

  static const CameraSettings& Current();

  void Fields(FieldVisitor& f);
  // Both return null if there is no such entry.
  const CameraInfo* GetCamera(std::string_view name) const;
  const CameraInfo* GetCamera(Ref<VirtualCamera> virtualCamera) const;

  LookPoint lookPoint;
  std::vector<CameraInfo> cameras;  // never empty: the first one stands for cameras without an entry
};

}  // namespace Qel
