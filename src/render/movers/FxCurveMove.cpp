/*
 * Moves objects along Hermite curves, singly or as a group. The group owns no flight logic: when
 * switched on, it fills its list of flyers, gives each a copy of its own flight values with a
 * random start direction, and restarts it. From then on each flyer steps itself.
 */
#include "render/movers/FxCurveMove.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/Template.h"
#include "render/effects/EffectRandom.h"
#include "render/effects/Trails.h"

namespace Qel {

const Registered<FxCurveMove, FxCurveMoveGroup> registered;

void CurveFlight::Fields(FieldVisitor& f) {
  f("duration", duration);
  f("useOnEnableTransform", useOnEnableTransform);
  f("fromPosition", fromPosition);
  f("fromVector", fromVector);
  f("fromVectorLength", fromVectorLength);
  f("toTarget", toTarget);
  f("toPosition", toPosition);
  f("toVector", toVector);
  f("toVectorLength", toVectorLength);
}

// At `t` = 0 this is `p1`, at 1 it is `p2`. At 0.5 the weights are 0.5, 0.5, 0.125 and -0.125.
Vec3 FxCurveMove::CalcSpline(const Vec3& p1, const Vec3& p2, const Vec3& v1, const Vec3& v2, float t) {
  const float t2 = t * t;
  const float t3 = t2 * t;
  return (2 * t3 - 3 * t2 + 1) * p1 + (3 * t2 - 2 * t3) * p2 + (t3 - 2 * t2 + t) * v1 + (t3 - t2) * v2;
}

void FxCurveMove::Restart() {
  timeCount = 0;
  if (useOnEnableTransform) {
    fromPosition = object->Position();
    fromVector = object->Forward();
  } else {
    object->SetPose(fromPosition, LookRotation(fromVector));
  }
  ResetTrails(*object);
}

void FxCurveMove::FrameStep() {
  timeCount += Time::Delta();
  // This also keeps a duration of 0 from reaching the division below.
  if (timeCount >= duration) return;
  // Read in each frame, so the curve bends after a moving target.
  if (toTarget) toPosition = toTarget->Position();
  object->SetPosition(CalcSpline(fromPosition, toPosition, Normalized(fromVector) * fromVectorLength,
                                 Normalized(toVector) * toVectorLength, timeCount / duration));
}

void FxCurveMoveGroup::Fields(FieldVisitor& f) {
  CurveFlight::Fields(f);
  f("defaultItems", defaultItems);
  f("objectNum", objectNum);
  f("fromVectorRandomMin", fromVectorRandomMin);
  f("fromVectorRandomMax", fromVectorRandomMax);
  f("useInverseFromVector", useInverseFromVector);
}

void FxCurveMoveGroup::Play() {
  // Switching off and on again is what runs OnEnable, also when the object was already active.
  object->SetActive(false);
  object->SetActive(true);
}

void FxCurveMoveGroup::OnEnable() {
  if (useOnEnableTransform) {
    fromPosition = object->Position();
    fromVector = object->Forward();
  }
  MakeFlyers();
  for (const Ref<FxCurveMove>& flyer : moveTargetObjects) {
    // Copies only the flight values. The lines below change some of them, so they must come after
    // it, and Restart must come last because it uses them.
    static_cast<CurveFlight&>(*flyer) = *this;
    // The start was already settled above; otherwise Restart would replace it with the flyer's own
    // pose.
    flyer->useOnEnableTransform = false;
    flyer->fromVector = DrawStartDirection();
    if (useInverseFromVector) flyer->toVector = -flyer->fromVector;
    flyer->Restart();
  }
}

// Two items with an `objectNum` of 3 want six flyers: the two items themselves, then copies of
// items 0, 1, 0, 1. Without items nothing is wanted, so the modulo never sees a zero.
void FxCurveMoveGroup::MakeFlyers() {
  std::erase(defaultItems, nullptr);
  std::erase(moveTargetObjects, nullptr);
  const size_t wanted = defaultItems.size() * std::max(objectNum, 1);
  for (; moveTargetObjects.size() > wanted; moveTargetObjects.pop_back()) Destroy(moveTargetObjects.back()->object);
  while (moveTargetObjects.size() < wanted) {
    const Ref<SceneObject> item = defaultItems[moveTargetObjects.size() % defaultItems.size()];
    const bool isOriginal = moveTargetObjects.size() < defaultItems.size();
    moveTargetObjects.push_back((isOriginal ? item : Instantiate(*item, item->Parent()))->GetOrAdd<FxCurveMove>());
  }
}

// Tilts the forward axis by the drawn angle, rolls it to a random side, then turns the result
// towards `fromVector`. Limits of 10 and 30 with a draw of 0.5 give a tilt of 20 degrees.
Vec3 FxCurveMoveGroup::DrawStartDirection() const {
  const float angle = Lerp(fromVectorRandomMin, fromVectorRandomMax, EffectRandom().Value());
  if (angle <= 0) return fromVector;
  const Quat roll = AngleAxis(EffectRandom().Range(0.0f, 360.0f), Axis::Forward);
  return LookRotation(fromVector) * roll * AngleAxis(angle, -Axis::Right) * Axis::Forward;
}

}  // namespace Qel
