#pragma once

#include <vector>

#include "engine/base/Math.h"
#include "engine/physics/RaycastHit.h"
#include "engine/scene/Component.h"

namespace Qel {

class LineRenderer;

// Draws the curve of a throw along its object's z axis, and finds where the curve first meets the stage.
class ParabolicOrbit : public Component {
 public:
  // The place of a throw after `time`, with z ahead. The angle is in radians above the horizontal.
  static Vec3 CalcPoint(float time, float speed, float angle, float gravity);

  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  bool IsHitCollision() const { return raycastHitIndex > 0; }

  float initialSpeed = 1;
  float initialSpeedRate = 1;
  float initialAngle = 45;

 protected:
  RaycastHit raycastHit;

 private:
  Ref<LineRenderer> lineRenderer;  // in world space. It may be empty, and it ends at the last point before a hit
  int32_t iterationLength = 0;     // the number of points
  float iterationTimeLength = 0;   // seconds of flight between two points
  bool isCheckCollision = false;

  std::vector<Vec3> positions;
  int32_t raycastHitIndex = 0;  // of the first point beyond the stage; 0 without a hit
};

}  // namespace Qel
