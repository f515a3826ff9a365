#pragma once

#include <optional>

#include "engine/scene/SceneObject.h"

namespace Qel {

// Flies its object in a straight line to a point: tracers, and gold on its way to a new owner.
class MoveToTarget : public Component {
 public:
  // Starts the effect's MoveToTarget from its current position. Does nothing if the effect is empty or has no mover.
  static void Launch(Ref<SceneObject> effect, const Vec3& target);

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // Starts from where the object is, or from the given place.
  void Setup() { Setup(object->Position()); }
  void Setup(const Vec3& start);
  void SetTarget(const Vec3& target);
  float TravelTime() const { return travelTime; }

  float speed = 0;
  float duration = -1;  // if negative, it is calculated from the speed
  bool disableOnFinish = false;
  bool lookForward = false;

 private:
  void OnDisable() override;

  std::optional<Vec3> startPosition;
  std::optional<Vec3> targetPosition;
  float time = 0;
  float travelTime = 0;
};

}  // namespace Qel
