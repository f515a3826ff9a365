#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// Adjusts an animated pose, in FrameStage::InverseKinematics: first the feet, then the aim, then the look. Disable the
// component to turn it off. If a bone is missing, it solves with the remaining ones.
class IKSolver : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  virtual void Solve() = 0;

  float weight = 1;  // from 0, the pose as it is animated, to 1
};

// A bone of a chain, and how much of the turn that is still wanted it makes.
struct WeightedBone {
  void Fields(FieldVisitor& f);

  Ref<SceneObject> bone;
  float weight = 1;
};

// `direction`, but no more than `degrees` away from `centre`.
Vec3 LimitedToCone(const Vec3& direction, const Vec3& centre, float degrees);

// Bends a limb so that `end` comes as near to `goal` as it can. The middle joint stays in its plane; that of a straight
// limb goes towards `bendHint`, a direction.
void SolveTwoBones(SceneObject& upper, SceneObject& lower, const SceneObject& end, const Vec3& goal,
                   const Vec3& bendHint);

}  // namespace Qel
