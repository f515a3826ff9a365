/*
 * Samples a throw at equal time steps, tests the piece between neighbouring points against the
 * stage, and gives the line renderer the points before the first hit.
 */
#include "battle/kits/emma/ParabolicOrbit.h"

#include "battle/attack/ShotRay.h"
#include "engine/effects/LineRenderer.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

namespace {
const Registered<ParabolicOrbit> parabolicOrbitClass;
}

// With speed 10, angle 0 and gravity 10, one second gives (0, -5, 10).
Vec3 ParabolicOrbit::CalcPoint(float time, float speed, float angle, float gravity) {
  return Vec3(0, std::sin(angle) * speed - gravity * time / 2, std::cos(angle) * speed) * time;
}

void ParabolicOrbit::Fields(FieldVisitor& f) {
  f("lineRenderer", lineRenderer);
  f("iterationLength", iterationLength);
  f("iterationTimeLength", iterationTimeLength);
  f("isCheckCollision", isCheckCollision);
  f("initialSpeed", initialSpeed);
  f("initialSpeedRate", initialSpeedRate);
  f("initialAngle", initialAngle);
}

void ParabolicOrbit::LateStep() {
  const float gravity = glm::length(Physics::Gravity());
  raycastHitIndex = 0;
  positions.clear();
  for (int32_t i = 0; i < iterationLength; ++i) {
    const Vec3 offset =
        CalcPoint(float(i) * iterationTimeLength, initialSpeed * initialSpeedRate, Radians(initialAngle), gravity);
    const Vec3 point = object->Position() + object->Rotation() * offset;
    // The first point has no predecessor to cast from, so a hit has an index of at least 1 and 0
    // can mean none.
    if (i > 0 && isCheckCollision) {
      raycastHit = Physics::Linecast(positions.back(), point, {ShotStopLayers, *object});
      if (raycastHit) raycastHitIndex = i;
    }
    // Leaving before push_back keeps the point beyond the stage out of the line.
    if (IsHitCollision()) break;
    positions.push_back(point);
  }
  if (lineRenderer) lineRenderer->points = positions;
}

}  // namespace Qel
