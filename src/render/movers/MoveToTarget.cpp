/*
 * Moves its object from a start to a target within a travel time fixed when the target is set.
 * Without a target it waits, though the first step already records the start. Setup comes before
 * SetTarget, since the time and direction are measured from the start.
 */
#include "render/movers/MoveToTarget.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "render/effects/Trails.h"

namespace Qel {

const Registered<MoveToTarget> registered;

void MoveToTarget::Launch(Ref<SceneObject> effect, const Vec3& target) {
  const Ref<MoveToTarget> mover = effect ? effect->GetInChildren<MoveToTarget>() : nullptr;
  if (!mover) return;
  mover->Setup();
  mover->SetTarget(target);
}

void MoveToTarget::Fields(FieldVisitor& f) {
  f("speed", speed);
  f("duration", duration);
  f("disableOnFinish", disableOnFinish);
  f("lookForward", lookForward);
}

void MoveToTarget::Setup(const Vec3& start) {
  startPosition = start;
  time = 0;
}

void MoveToTarget::SetTarget(const Vec3& target) {
  if (!startPosition) Setup();
  targetPosition = target;
  const Vec3 way = target - *startPosition;
  // A duration of 0 or more wins over the speed. Otherwise 20 m at speed 40 takes 0.5 s, and
  // without a speed the object arrives at once.
  travelTime = duration >= 0 ? duration : speed > 0 ? glm::length(way) / speed : 0;
  // A zero way has no direction to look in.
  if (!lookForward || way == Vec3()) return;
  object->SetRotation(LookRotation(way));
  ResetTrails(*object);
}

void MoveToTarget::FrameStep() {
  if (!startPosition) Setup();
  if (!targetPosition) return;
  time += Time::Delta();
  object->SetPosition(Lerp(*startPosition, *targetPosition, travelTime > 0 ? time / travelTime : 1));
  if (time > travelTime && disableOnFinish) object->SetActive(false);
}

// Forgetting both points makes the next use start from wherever the object is then.
void MoveToTarget::OnDisable() {
  startPosition.reset();
  targetPosition.reset();
}

}  // namespace Qel
