#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace Qel {

// A flight along a cubic curve, from a point and a direction to a target.
struct CurveFlight {
  void Fields(FieldVisitor& f);

  float duration = 0;
  bool useOnEnableTransform = false;  // starts from the object's pose when it is switched on
  Vec3 fromPosition;
  Vec3 fromVector = Axis::Forward;
  float fromVectorLength = 1;
  Ref<SceneObject> toTarget;  // if it is set, `toPosition` follows it
  Vec3 toPosition;
  Vec3 toVector = Axis::Forward;
  float toVectorLength = 1;
};

// Flies its object along a curve, each time that it is switched on.
class FxCurveMove : public Component, public CurveFlight {
 public:
  // The cubic Hermite point between `p1` and `p2`, with the tangents `v1` and `v2`.
  static Vec3 CalcSpline(const Vec3& p1, const Vec3& p2, const Vec3& v1, const Vec3& v2, float t);

  void Fields(FieldVisitor& f) override { CurveFlight::Fields(f); }
  void FrameStep() override;
  void Restart();

 private:
  void OnEnable() override { Restart(); }

  float timeCount = 0;
};

// Sends several copies of its items along a curve, fanned out at random: stolen gold on its way to the thief.
class FxCurveMoveGroup : public Component, public CurveFlight {
 public:
  void Fields(FieldVisitor& f) override;
  // Restarts the flight with the current values.
  void Play();

  std::vector<Ref<SceneObject>> defaultItems;
  int objectNum = 1;              // how many times each item flies
  float fromVectorRandomMin = 0;  // degrees
  float fromVectorRandomMax = 0;
  bool useInverseFromVector = false;  // each flyer arrives against the direction in which it left

 private:
  void OnEnable() override;
  void MakeFlyers();
  Vec3 DrawStartDirection() const;

  std::vector<Ref<FxCurveMove>> moveTargetObjects;  // the copies are kept for the next use of the effect
};

}  // namespace Qel
