#pragma once

#include <optional>

#include "engine/rig/SpringCollider.h"

namespace Qel {

class SpringManager;

// A bone whose tip, its first child, swings after the animated pose. A SpringManager above it moves it.
class SpringBone : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  float stiffness = 120;   // the pull towards the pose, per metre away from it and second squared
  float drag = 8;          // the part of its speed that the tip loses in a second
  Vec3 springForce;        // an acceleration in the world, beside the manager's gravity
  float maxDegrees = 180;  // away from the pose
  float radius = 0.03f;    // of the tip
  std::vector<Ref<SpringCollider>> colliders;
  std::vector<Ref<SceneObject>> lengthLimitTargets;  // the tip gets no further from these than it was at first

 private:
  friend class SpringManager;

  // `carry` is how far the space in which it is simulated has moved.
  void Simulate(const SpringManager& manager, float seconds, const Vec3& carry);
  void Start(const Vec3& posedTip);
  void Step(const SpringManager& manager, const Vec3& root, const Vec3& posed, float seconds);
  Vec3 Collided(const SpringManager& manager, Vec3 point) const;

  std::optional<Vec3> tip;  // in the world; empty: it starts from the pose
  Vec3 velocity;
  std::vector<float> lengthLimits;
};

// Simulates the spring bones below its object, after the IK. While it is disabled they keep the animated pose.
class SpringManager : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // Looks for its bones again, after the tree has changed.
  void FindBones();
  // The tips start from the animated pose again: after a body was put somewhere else.
  void ResetTips();
  void Simulate();

  bool isPaused = false;
  int simulationFrameRate = 60;  // a longer frame is cut into steps
  bool useLocalSpace = false;    // the bones don't feel this object move
  float dynamicRatio = 1;        // from 0, the animated pose, to 1
  Vec3 gravity{0, -9.81f, 0};
  float friction = 0.2f;  // the part of its speed that a tip loses in a step in which it touches
  bool enableAngleLimits = true;
  bool enableCollision = true;
  bool enableLengthLimits = true;
  bool collideWithGround = false;
  float groundHeight = 0;

 private:
  void OnEnable() override { FindBones(); }

  std::vector<Ref<SpringBone>> bones;  // each before those below it
  Vec3 lastPosition;
};

}  // namespace Qel
