#pragma once

#include "engine/rig/IKSolver.h"

namespace Qel {

// Turns a chain of bones until the forward axis of `aimer`, which hangs on the last of them, points at the target.
class AimIK : public IKSolver {
 public:
  void Fields(FieldVisitor& f) override;
  void Solve() override;

  Ref<SceneObject> target;  // may be empty
  Ref<SceneObject> aimer;
  std::vector<WeightedBone> chain;  // from the hips up; the last should weigh 1
  float maxDegrees = 100;           // away from the animated aim
};

}  // namespace Qel
