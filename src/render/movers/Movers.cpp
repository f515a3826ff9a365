/*
 * Small independent components that each write part of their object's transform in every frame.
 * Some add a step to the present value, scaled by the frame time; others overwrite it with a
 * stored or computed one. Two components that write the same part of one object therefore compete,
 * and the later write stays.
 */
#include "render/movers/Movers.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/render/Camera.h"

namespace Qel {
namespace {

constexpr float SwingDegreesPerSecond = 10;

const Registered<UpdatePosition, UpdateRotation, FixWorldRotation, Billboard, SwingObject, PositionOverrider,
                 TransformOverrider, ScaleOverwriter>
    registered;

}  // namespace

void UpdatePosition::Fields(FieldVisitor& f) {
  f("velocity", velocity);
  f("isLocal", isLocal);
  f("isResetOnEnable", isResetOnEnable);
}

void UpdatePosition::OnEnable() {
  if (isResetOnEnable) object->SetLocalPosition(origin);
}

void UpdatePosition::FrameStep() {
  const Vec3 step = velocity * (Time::Delta() * timeScale);
  // The position is in the world either way; `isLocal` only turns the step to the object's axes. A
  // velocity of 2 at time scale 0.5 moves 0.1 in 0.1 s.
  object->SetPosition(object->Position() + (isLocal ? object->Rotation() * step : step));
}

void UpdateRotation::Fields(FieldVisitor& f) {
  f("torque", torque);
  f("isLocal", isLocal);
  f("isResetOnEnable", isResetOnEnable);
  f("isFixedRotation", isFixedRotation);
}

// The local rotation serves the reset in OnEnable, the world one the fixed rotation in FrameStep.
void UpdateRotation::OnCreate() {
  localOrigin = object->LocalRotation();
  worldOrigin = object->Rotation();
}

void UpdateRotation::OnEnable() {
  if (isResetOnEnable) object->SetLocalRotation(localOrigin);
}

void UpdateRotation::FrameStep() {
  if (isFixedRotation) return object->SetRotation(worldOrigin);
  const Quat step = FromEuler(torque * (Time::Delta() * timeScale));
  // Multiplying on the right turns about the object's own axes, on the left about the world's.
  // Normalizing keeps rounding errors from building up over many frames.
  if (isLocal) return object->SetLocalRotation(glm::normalize(object->LocalRotation() * step));
  object->SetRotation(glm::normalize(step * object->Rotation()));
}

void FixWorldRotation::Fields(FieldVisitor& f) { f("fixRotation", fixRotation); }

// Also enables the component, so it may be kept disabled until a rotation is known.
void FixWorldRotation::Setup(const Quat& rotation) {
  fixRotation = rotation;
  SetEnabled(true);
}

void Billboard::Fields(FieldVisitor& f) {
  f("isLookX", isLookX);
  f("isLookY", isLookY);
  f("isLookZ", isLookZ);
  f("fullSizeDistance", fullSizeDistance);
}

void Billboard::LateStep() {
  const Ref<Camera> camera = Camera::Main();
  if (!camera) return;
  // Uses the camera's direction, not its position, so billboards with equal flags face the same
  // way. With `isLookY` off, (0, 0.6, -0.8) becomes (0, 0, -0.8).
  const Vec3 backward = -camera->object->Forward() * Vec3(isLookX, isLookY, isLookZ);
  object->LookAt(object->Position() + backward, camera->object->Up());
  if (fullSizeDistance <= 0) return;
  const float distance = glm::distance(object->Position(), camera->object->Position());
  // With a `fullSizeDistance` of 10, the scale is 0.4 at a distance of 4 and stays 1 beyond 10.
  object->SetLocalScale(Vec3(std::min(distance / fullSizeDistance, 1.0f)));
}

void SwingObject::Fields(FieldVisitor& f) {
  f("max", max);
  f("count", count);
}

// `count` is an angle in degrees, so a full swing takes 36 seconds. The world x is replaced, not
// shifted, and runs between `-max` and `max`.
void SwingObject::FrameStep() {
  count = Repeat(count + Time::Delta() * SwingDegreesPerSecond, 360);
  const Vec3 position = object->Position();
  object->SetPosition({std::sin(Radians(count)) * max, position.y, position.z});
}

void PositionOverrider::Fields(FieldVisitor& f) { f("targetPosition", targetPosition); }

void TransformOverrider::Fields(FieldVisitor& f) {
  f("active", active);
  f("applyLast", applyLast);
  f("applyPosition", applyPosition);
  f("targetPosition", targetPosition);
  f("applyRotation", applyRotation);
  f("targetRotation", targetRotation);
  f("applyScale", applyScale);
  f("targetScale", targetScale);
}

void TransformOverrider::LateStep() {
  if (!active) return;
  if (applyPosition == ApplyType::Local) object->SetLocalPosition(targetPosition);
  if (applyPosition == ApplyType::Global) object->SetPosition(targetPosition);
  if (applyRotation == ApplyType::Local) object->SetLocalRotation(targetRotation);
  if (applyRotation == ApplyType::Global) object->SetRotation(targetRotation);
  if (applyScale) object->SetLocalScale(targetScale);
  // The values are applied this one last time. Both flags are cleared, so a later use must set
  // `active` again.
  if (applyLast) active = applyLast = false;
}

void ScaleOverwriter::Fields(FieldVisitor& f) {
  f("enable", enable);
  f("applyLast", applyLast);
  f("targetScale", targetScale);
}

void ScaleOverwriter::LateStep() {
  if (!enable) return;
  object->SetLocalScale(Vec3(targetScale));
  // As above, `enable` must be set again after the last application.
  if (applyLast) enable = applyLast = false;
}

}  // namespace Qel
