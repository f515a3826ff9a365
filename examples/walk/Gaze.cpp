/*
 * Every 0.2 seconds this picks the nearest collider that is within range, in the field of view and
 * not behind the ground layers, and every frame it moves one focus object towards it. Both IK
 * solvers target that object, so only their weights decide whether head or gun follow.
 */
#include "examples/walk/Gaze.h"

#include "engine/frame/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/rig/AimIK.h"
#include "engine/rig/LookAtIK.h"
#include "examples/walk/Town.h"

namespace Qel {
namespace {

constexpr float Sight = 11;
constexpr float EyeHeight = 1.5f;
constexpr float WidestGlance = 100;  // degrees to each side
constexpr float LookSeconds = 0.2f;
constexpr float Quickness = 8;
constexpr LayerMask Targets = LayerMask::Of(Game::LayerObjectClient);

const Registered<Gaze> registered;

}  // namespace

void Gaze::OnStart() {
  aim = object->GetInChildren<AimIK>();
  look = object->GetInChildren<LookAtIK>();
  aim->target = look->target = focus = SceneObject::Create("Focus", object);
}

void Gaze::FrameStep() {
  secondsToNextLook -= Time::Delta();
  if (secondsToNextLook <= 0) {
    secondsToNextLook = LookSeconds;
    target = NearestTarget();
  }
  const float step = Quickness * Time::Delta();
  // While the head's weight is zero, nobody sees the focus move, so it jumps to the target instead
  // of gliding there.
  if (target) focusPosition = Lerp(focusPosition, target->Position(), look->weight > 0 ? step : 1);
  focus->SetPosition(focusPosition);
  // At half a step the head needs a quarter of a second for its full weight, and the gun half
  // that.
  look->weight = MoveTowards(look->weight, isAwake && target ? 1 : 0, step / 2);
  aim->weight = MoveTowards(aim->weight, isAiming && target ? 1 : 0, step);
}

Ref<SceneObject> Gaze::NearestTarget() const {
  const Vec3 eye = object->Position() + Axis::Up * EyeHeight;
  Ref<Collider> around[8];
  Ref<SceneObject> nearest;
  float nearestDistance = Sight;
  for (const Ref<Collider>& candidate : Physics::OverlapSphere(eye, Sight, {Targets, *object}, around)) {
    const Vec3 way = candidate->object->Position() - eye;
    if (glm::length(way) > nearestDistance || Angle(way, object->Forward()) > WidestGlance) continue;
    if (Physics::Linecast(eye, eye + way, {Town::Ground, *object})) continue;
    nearest = candidate->object;
    // The range shrinks to this candidate's distance, so a later one must be at least as near to
    // replace it.
    nearestDistance = glm::length(way);
  }
  return nearest;
}

}  // namespace Qel
