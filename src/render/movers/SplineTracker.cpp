/*
 * Keeps a target ahead of the object on a curve while estimating how far along the curve the
 * object has come. Each fixed step runs Track, which brings the stored distance into range,
 * smooths the speed, places the target and then advances the distance for the next step. Reset
 * puts both distance and target back at the start.
 */
#include "render/movers/SplineTracker.h"

#include "engine/animation/Spline.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"

namespace Qel {

const Registered<SplineTracker> registered;

void SplineTracker::Fields(FieldVisitor& f) {
  f("spline", spline);
  f("target", target);
  f("lookAheadForTargetOffset", lookAheadForTargetOffset);
  f("lookAheadForTargetFactor", lookAheadForTargetFactor);
  f("lookAheadForSpeedOffset", lookAheadForSpeedOffset);
  f("lookAheadForSpeedFactor", lookAheadForSpeedFactor);
}

float SplineTracker::TotalDistance() const { return spline ? spline->Length() : 0; }

void SplineTracker::FixedStep() { Track(Time::Delta()); }

void SplineTracker::SetProgressDistance(float distance) {
  progressDistance = distance;
  Track(0);
}

void SplineTracker::Reset() {
  constexpr float JustAfterStart = 0.01f;
  progressDistance = 0;
  lastPosition = object->Position();
  if (spline && target) target->SetPose(spline->Point(0), LookRotation(spline->Direction(JustAfterStart)));
}

void SplineTracker::Track(float seconds) {
  const float length = TotalDistance();
  if (length <= 0 || !target) return;
  const Vec3 position = object->Position();
  progressDistance = spline->IsClosed() ? Repeat(progressDistance, length) : std::clamp(progressDistance, 0.0f, length);
  // The step length is also the blending weight: at 0.02 s the speed moves 2% towards the measured
  // one. SetProgressDistance passes 0, which must not reach this division.
  if (seconds > 0) speed = Lerp(speed, glm::distance(lastPosition, position) / seconds, seconds);

  // At speed 20 the default target values give 5 + 0.1 * 20 = 7 metres ahead.
  const auto ahead = [&](float offset, float factor) { return (progressDistance + offset + factor * speed) / length; };
  targetPosition = spline->Point(ahead(lookAheadForTargetOffset, lookAheadForTargetFactor));
  targetDirection = spline->Direction(ahead(lookAheadForSpeedOffset, lookAheadForSpeedFactor));
  target->SetPosition(targetPosition);
  if (targetDirection != Vec3()) target->SetRotation(LookRotation(targetDirection));

  curPosition = spline->Point(progressDistance / length);
  curDirection = spline->Direction(progressDistance / length);
  // A negative dot product means that the object has passed the curve point. Half the gap is
  // added, so a gap of 4 advances the distance by 2.
  if (glm::dot(curPosition - position, curDirection) < 0) progressDistance += glm::distance(curPosition, position) / 2;
  lastPosition = position;
}

}  // namespace Qel
