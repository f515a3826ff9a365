#pragma once

#include "engine/rig/IKSolver.h"
#include "engine/scene/Layers.h"

namespace Qel {

// Clips are made for level ground at the height of the body's object. This lifts or lowers each foot by how much the
// real ground below it differs, tilts it to the slope, and lowers the hips so that the lower foot can reach. Where
// there is no ground within a step, the clip's pose stays.
class FootIK : public IKSolver {
 public:
  void Fields(FieldVisitor& f) override;
  void Solve() override;

  Ref<SceneObject> hips;
  std::vector<Ref<SceneObject>> feet;  // each hangs on a shin, and that on a thigh
  LayerMask ground = LayerMask::Of(Layers::Default);
  float maxStep = 0.4f;  // up or down
  float maxTiltDegrees = 35;
  float followSeconds = 0.04f;  // in which a foot gets most of the way to a new height

 private:
  struct Footing {
    float height = 0;  // above the body's object
    Vec3 normal = Axis::Up;
    Vec3 goal;
    Quat rotation;
  };

  void OnEnable() override { footings.clear(); }
  void Feel(const SceneObject& foot, Footing& footing) const;
  void Aim(const SceneObject& foot, Footing& footing) const;
  void Place(SceneObject& foot, const Footing& footing) const;

  std::vector<Footing> footings;
};

}  // namespace Qel
