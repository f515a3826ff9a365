#pragma once

#include "engine/rig/IKSolver.h"

namespace Qel {

// Turns its object as its sources are turned in the world, after the IK and before the spring bones.
class RotationConstraint : public Component {
 public:
  enum AxisBits { X = 1, Y = 2, Z = 4 };

  void Fields(FieldVisitor& f) override;
  void Solve();

  std::vector<WeightedBone> sources;
  float weight = 1;
  Vec3 rotationAtRest;  // local angles: at weight 0, and about the axes that are free
  Vec3 rotationOffset;
  int rotationAxis = X | Y | Z;
};

}  // namespace Qel
