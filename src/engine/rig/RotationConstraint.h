#pragma once

#include "engine/rig/IKSolver.h"

namespace Qel {

// The values of a rotation constraint that name no other object.
struct RotationConstraintSettings {
  enum AxisBits { X = 1, Y = 2, Z = 4 };

  void Fields(FieldVisitor& f);

  bool constraintActive = true;
  float weight = 1;
  bool locked = true;   // tells tools to keep the next two as they are
  Vec3 rotationAtRest;  // local angles: at weight 0, and about the axes that are free
  Vec3 rotationOffset;
  int rotationAxis = X | Y | Z;
};

// Turns its object as its sources are turned in the world, after the IK and before the spring bones.
class RotationConstraint : public Component, public RotationConstraintSettings {
 public:
  void Fields(FieldVisitor& f) override;
  void Solve();

  std::vector<WeightedBone> sources;
};

}  // namespace Qel
