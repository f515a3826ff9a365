#pragma once

#include <vector>

#include "engine/base/Curve.h"
#include "engine/cameras/VirtualCamera.h"
#include "render/cameras/CameraOverride.h"

namespace Qel {

// The values of a virtual camera that its controller calculates.
struct CameraFraming {
  Lens lens;
  Vec3 followOffset;
  Vec3 followDamping;
  Vec3 trackedObjectOffset;
};

// A change of the framing that applies to a type of character, or to a state such as crouching.
struct CameraCharacterAdjust {
  enum class CalculateType { Add, Mul, Override };
  struct LensPart {
    void Fields(FieldVisitor& f);

    CalculateType calculateType = CalculateType::Override;  // Override ignores negative values
    float fieldOfView = -1;
    float nearClipPlane = -1;
    float farClipPlane = -1;
  };
  struct OffsetPart {
    void Fields(FieldVisitor& f);

    CalculateType calculateType = CalculateType::Add;
    Vec3 offset;
  };

  void Fields(FieldVisitor& f);
  void CalcCameraLens(Lens& adjusted) const;
  void CalcCameraOffset(CameraFraming& framing) const;

  std::string cameraAdjustTypeName;
  int category = 0;  // within a category, only the active adjustments with the highest priority apply
  int priority = 0;
  LensPart lens;
  OffsetPart body;  // the follow offset
  OffsetPart aim;   // the tracked object offset
};

// Frames the virtual camera on its object, which has a transposer and a composer, while the brain shows that camera. It
// starts from the camera's own values or an action's override, applies the active adjustments, and eases to the result.
class VirtualCameraController final : public Component {
 public:
  // Offsets that are added to the framing as they are, without easing.
  struct CameraEffect {
    Vec3 followOffset;
    Vec3 trackedObjectOffset;
    Vec3 cameraOffset;
  };

  // The controller of the GameManager's virtual camera of this name. May be empty.
  static Ref<VirtualCameraController> Named(std::string_view name);

  void Fields(FieldVisitor& f) override;
  void LateStep() override;
  void Apply();

  VirtualCamera& Rig() const { return *virtualCamera; }
  const CameraFraming& Current() const { return current; }

  // An empty name removes the adjustment.
  void SetCharacterTypeAdjustType(std::string name) { currentCharacterTypeAdjustTypeName = std::move(name); }
  void AddCharacterStateAdjustType(std::string_view name);
  void RemoveCharacterStateAdjustType(std::string_view name);
  // Switches damping and look-ahead off for that many seconds.
  void SuspendSmoothing(float seconds);

  std::optional<CameraOverride> overrideCameraSettings;
  CameraEffect cameraEffect;
  std::optional<float> weaponFov;  // if set, it replaces the base field of view

 private:
  void OnCreate() override;
  CameraFraming TargetFraming() const;
  CameraFraming BaseFraming() const;
  bool IsInForce(const CameraCharacterAdjust& adjust) const;
  bool IsOutranked(const CameraCharacterAdjust& adjust) const;

  std::vector<CameraCharacterAdjust> characterAdjusts;  // sorted by category at creation
  float offsetUpdateInterpolation = 1;
  Curve curveAspectRatioToFovRate = Curve::Constant(1);

  Ref<VirtualCamera> virtualCamera;
  CameraFraming authored;
  float authoredLookaheadTime = 0;
  CameraFraming current;
  std::string currentCharacterTypeAdjustTypeName;
  std::vector<std::string> currentCharacterStateAdjustTypeNames;
  double smoothingResumesAt = 0;
};

}  // namespace Qel
