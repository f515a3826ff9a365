#pragma once

#include "engine/rig/IKSolver.h"

namespace Qel {

// Turns the spine and the head so that the head's forward axis points at the target.
class LookAtIK : public IKSolver {
 public:
  void Fields(FieldVisitor& f) override;
  void Solve() override;

  Ref<SceneObject> target;              // may be empty
  std::vector<Ref<SceneObject>> spine;  // from the hips up
  Ref<SceneObject> head;
  float bodyWeight = 0.3f;  // the spine's part of the turn
  float headWeight = 1;     // the head's part of what is left
  float maxDegrees = 75;    // away from the animated look. It lets go of a target that passes behind the back
};

}  // namespace Qel
