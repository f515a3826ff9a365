#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

class Spline;

// Leads a vehicle along a spline. It keeps a target on the curve ahead of its own object; the faster the object moves,
// the further ahead the target is.
class SplineTracker : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FixedStep() override;

  // Jumps there, and places the target at once.
  void SetProgressDistance(float distance);
  void Reset();
  float ProgressDistance() const { return progressDistance; }
  float TotalDistance() const;
  float Progress() const { return TotalDistance() > 0 ? progressDistance / TotalDistance() : 0; }

  Ref<Spline> spline;
  Ref<SceneObject> target;
  float lookAheadForTargetOffset = 5;     // metres
  float lookAheadForTargetFactor = 0.1f;  // seconds
  float lookAheadForSpeedOffset = 10;
  float lookAheadForSpeedFactor = 0.2f;

  Vec3 curPosition;  // the curve's point and direction at the current distance
  Vec3 curDirection;
  Vec3 targetPosition;  // the same at the look-ahead distances
  Vec3 targetDirection;

 private:
  void OnStart() override { Reset(); }
  void Track(float seconds);

  float progressDistance = 0;
  float speed = 0;
  Vec3 lastPosition;
};

}  // namespace Qel
