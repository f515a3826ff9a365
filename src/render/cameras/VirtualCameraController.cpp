/*
 * Works out the lens, offsets and damping of a virtual camera and writes them into that camera.
 * LateStep goes on to Apply only while the brain shows the controller's camera. TargetFraming
 * builds the goal in layers: BaseFraming picks the starting values, the adjustments in force
 * change them, and a factor for the screen's shape scales the field of view. Apply moves `current`
 * towards that goal and adds the camera effect on top. LastController is shared by the
 * controllers, so that one can take over the damping of another.
 */
#include "render/cameras/VirtualCameraController.h"

#include "core/helpers/FrameBlend.h"
#include "engine/app/Screen.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/fields/Fields.h"
#include "shell/GameManager.h"
#include "shell/settings/CameraSettings.h"

namespace Qel {
namespace {

using CalculateType = CameraCharacterAdjust::CalculateType;

const Registered<VirtualCameraController> registered;

// The controller that worked last. The next one goes on from its damping, so that the lag does not jump.
struct LastController : Service<LastController> {
  Ref<VirtualCameraController> controller;
};

template <class T>
T Calculate(CalculateType type, const T& value, const T& operand) {
  if (type == CalculateType::Override) return operand;
  return type == CalculateType::Add ? value + operand : value * operand;
}

CameraFraming Ease(const CameraFraming& from, const CameraFraming& to, float share) {
  return {Lens::Between(from.lens, to.lens, share), Lerp(from.followOffset, to.followOffset, share),
          Lerp(from.followDamping, to.followDamping, share),
          Lerp(from.trackedObjectOffset, to.trackedObjectOffset, share)};
}

}  // namespace

void CameraCharacterAdjust::LensPart::Fields(FieldVisitor& f) {
  f("calculateType", calculateType);
  f("fieldOfView", fieldOfView);
  f("nearClipPlane", nearClipPlane);
  f("farClipPlane", farClipPlane);
}

void CameraCharacterAdjust::OffsetPart::Fields(FieldVisitor& f) {
  f("calculateType", calculateType);
  f("offset", offset);
}

void CameraCharacterAdjust::Fields(FieldVisitor& f) {
  f("cameraAdjustTypeName", cameraAdjustTypeName);
  f("category", category);
  f("priority", priority);
  f("lens", lens);
  f("body", body);
  f("aim", aim);
}

void CameraCharacterAdjust::CalcCameraLens(Lens& adjusted) const {
  // A negative operand means "keep the value" only for Override. Add and Mul use it as a number:
  // Add with -5 turns a field of view of 60 into 55.
  const auto adjustLens = [type = lens.calculateType](float& value, float operand) {
    if (type != CalculateType::Override || operand >= 0) value = Calculate(type, value, operand);
  };
  adjustLens(adjusted.fieldOfView, lens.fieldOfView);
  adjustLens(adjusted.nearClip, lens.nearClipPlane);
  adjustLens(adjusted.farClip, lens.farClipPlane);
}

void CameraCharacterAdjust::CalcCameraOffset(CameraFraming& framing) const {
  framing.followOffset = Calculate(body.calculateType, framing.followOffset, body.offset);
  framing.trackedObjectOffset = Calculate(aim.calculateType, framing.trackedObjectOffset, aim.offset);
}

Ref<VirtualCameraController> VirtualCameraController::Named(std::string_view name) {
  const Ref<VirtualCamera> camera = GameManager::I()->VirtualCameraNamed(name);
  return camera ? camera->object->Get<VirtualCameraController>() : nullptr;
}

void VirtualCameraController::Fields(FieldVisitor& f) {
  f("characterAdjusts", characterAdjusts);
  f("offsetUpdateInterpolation", offsetUpdateInterpolation);
  f("curveAspectRatioToFovRate", curveAspectRatioToFovRate);
}

void VirtualCameraController::OnCreate() {
  virtualCamera = object->Get<VirtualCamera>();
  const CameraTransposer& body = virtualCamera->transposer.value();
  const CameraComposer& aim = virtualCamera->composer.value();
  // `authored` stays as it is from here on and is the start of each calculation, so adjustments do
  // not pile up from frame to frame.
  current = authored = {virtualCamera->lens, body.followOffset, body.damping, aim.trackedObjectOffset};
  authoredLookaheadTime = aim.lookaheadTime;
  // The order counts because Add and Mul do not commute: on 60, Add 10 in category 0 and then Mul
  // 0.5 in category 1 give 35, the other way round 40. A stable sort keeps the listed order within
  // a category.
  std::ranges::stable_sort(characterAdjusts, {}, &CameraCharacterAdjust::category);
}

void VirtualCameraController::AddCharacterStateAdjustType(std::string_view name) {
  // Names are not counted: after two Adds of the same name, one Remove ends it.
  if (std::ranges::count(currentCharacterStateAdjustTypeNames, name) == 0)
    currentCharacterStateAdjustTypeNames.emplace_back(name);
}

void VirtualCameraController::RemoveCharacterStateAdjustType(std::string_view name) {
  std::erase(currentCharacterStateAdjustTypeNames, name);
}

void VirtualCameraController::SuspendSmoothing(float seconds) {
  // A later call replaces the end time, even with an earlier one.
  smoothingResumesAt = Time::Now() + seconds;
  virtualCamera->ResetDamping();
}

void VirtualCameraController::LateStep() {
  const Ref<GameManager> game = GameManager::I();
  if (!game || !game->cameraBrain || game->cameraBrain->BestCamera() != virtualCamera) return;
  const Ref<VirtualCameraController> last = std::exchange(LastController::I()->controller, this);
  if (last.Get() != this) {
    // What has changed while it was not shown, such as the way the screen is held, is not eased.
    current = TargetFraming();
    // Apply then eases this damping to the controller's own target, while the other values are at
    // their target already.
    if (last) current.followDamping = last->current.followDamping;
  }
  Apply();
}

void VirtualCameraController::Apply() {
  current = Ease(current, TargetFraming(), FrameBlend(offsetUpdateInterpolation));
  const bool isSmooth = Time::Now() >= smoothingResumesAt;
  virtualCamera->lens = current.lens;
  // The effect goes to the camera only and not into `current`, or the next frame would ease from
  // it and add it again.
  virtualCamera->transposer = {current.followOffset + cameraEffect.followOffset,
                               isSmooth ? current.followDamping : Vec3()};
  virtualCamera->composer = {current.trackedObjectOffset + cameraEffect.trackedObjectOffset,
                             isSmooth ? authoredLookaheadTime : 0};
  virtualCamera->offset = cameraEffect.cameraOffset;
}

CameraFraming VirtualCameraController::TargetFraming() const {
  CameraFraming framing = BaseFraming();
  for (const CameraCharacterAdjust& adjust : characterAdjusts) {
    if (!IsInForce(adjust) || IsOutranked(adjust)) continue;
    adjust.CalcCameraLens(framing.lens);
    adjust.CalcCameraOffset(framing);
  }
  // A height of zero would divide by zero, so each side counts as at least 1.
  const Vec2 screen = glm::max(Screen::I()->Size(), 1);
  // Comes last, so that it scales the adjusted value too, even one set by Override: a rate of 1.2
  // turns 50 into 60.
  framing.lens.fieldOfView *= curveAspectRatioToFovRate.Evaluate(screen.x / screen.y);
  return framing;
}

CameraFraming VirtualCameraController::BaseFraming() const {
  CameraFraming framing = authored;
  float& fieldOfView = framing.lens.fieldOfView;
  const CameraInfo* info = GameManager::I() ? CameraSettings::Current().GetCamera(virtualCamera) : nullptr;
  if (info && info->FieldOfView() >= 0) fieldOfView = info->FieldOfView();
  if (overrideCameraSettings) {
    const bool isPortrait = Screen::I()->Orientation() == ScreenOrientation::Portrait;
    fieldOfView = isPortrait ? overrideCameraSettings->fovPortrait : overrideCameraSettings->fovLandscape;
    framing.followOffset = overrideCameraSettings->followOffset;
    framing.followDamping = overrideCameraSettings->followDamping;
    framing.trackedObjectOffset = overrideCameraSettings->trackedObjectOffset;
  }
  // The weapon wins over the settings and the override, but adjustments and the screen's shape
  // still change its value.
  fieldOfView = weaponFov.value_or(fieldOfView);
  return framing;
}

// The empty type name stands for none, so it must not match an adjustment without a name.
bool VirtualCameraController::IsInForce(const CameraCharacterAdjust& adjust) const {
  const std::string& name = adjust.cameraAdjustTypeName;
  return (!name.empty() && name == currentCharacterTypeAdjustTypeName) ||
         std::ranges::count(currentCharacterStateAdjustTypeNames, name) > 0;
}

bool VirtualCameraController::IsOutranked(const CameraCharacterAdjust& adjust) const {
  // Only adjustments in force can outrank, and equals do not: of priorities 1, 2 and 2 in one
  // category, both 2s apply, and the 1 applies once neither 2 is in force.
  return std::ranges::any_of(characterAdjusts, [&](const CameraCharacterAdjust& other) {
    return other.category == adjust.category && other.priority > adjust.priority && IsInForce(other);
  });
}

}  // namespace Qel
