#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace Qel {

class LineRenderer;

// Draws the curve of a throw up to where it meets the stage, and marks that place. It only shows: the thrown object
// flies by physics.
class GrenadeOrbit : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(const Vec3& start, const Vec3& velocity);

 private:
  Ref<LineRenderer> lineRenderer;
  Ref<SceneObject> fxBoundPoint;  // it is turned to face along the surface's normal
  int32_t iterationLength = 0;    // points at most
  float iterationTimeLength = 0;  // seconds of flight between two points
};

}  // namespace Qel
