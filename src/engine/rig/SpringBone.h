#pragma once

#include <optional>

#include "engine/rig/SpringCollider.h"

namespace Qel {

class SpringManager;

// How far a spring bone may turn about one axis of its pivot, in degrees from the animated pose.
struct AngleLimits {
  void Fields(FieldVisitor& f);
  bool operator==(const AngleLimits&) const = default;

  bool active = false;
  float min = 0;
  float max = 0;
};

// The values of a spring bone that name no other object.
struct SpringBoneSettings {
  void Fields(FieldVisitor& f);
  bool operator==(const SpringBoneSettings&) const = default;

  float stiffness = 120;    // the pull towards the pose, per metre away from it and second squared
  float drag = 8;           // the part of its speed that the tip loses in a second
  Vec3 springForce;         // an acceleration in the world, beside the manager's gravity
  float windInfluence = 1;  // a factor on every SpringWind
  float maxDegrees = 180;   // away from the pose
  AngleLimits yAngleLimits;
  AngleLimits zAngleLimits;
  float angularStiffness = 0;  // added to the stiffness while one of those two is active
  float radius = 0.03f;        // of the tip
};

// The values of a spring manager that name no other object.
struct SpringManagerSettings {
  void Fields(FieldVisitor& f);
  bool operator==(const SpringManagerSettings&) const = default;

  bool automaticUpdates = true;  // the frame calls Simulate
  bool isPaused = false;
  int simulationFrameRate = 60;  // a longer frame is cut into steps
  bool useLocalSpace = false;    // the bones don't feel the root move
  float dynamicRatio = 1;        // from 0, the animated pose, to 1
  Vec3 gravity{0, -9.81f, 0};
  float bounce = 0;       // the part of its speed at which a tip comes back from what it hits
  float friction = 0.2f;  // the part of its speed that a tip loses in a step in which it touches
  bool enableAngleLimits = true;
  bool enableCollision = true;
  bool enableLengthLimits = true;
  bool collideWithGround = false;
  float groundHeight = 0;
};

// Marks a node whose axes are those of a spring bone's angle limits.
class SpringBonePivot : public Component {};

// Blows at all spring bones while it is enabled.
class SpringWind : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Vec3 acceleration;  // in the world
};

// A bone whose tip, its first child, swings after the animated pose. A SpringManager above it moves it.
class SpringBone : public Component, public SpringBoneSettings {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<SceneObject> pivotNode;  // empty: the limits turn about the bone's own animated axes
  std::vector<Ref<SpringCollider>> colliders;
  std::vector<Ref<SceneObject>> lengthLimitTargets;  // the tip gets no further from these than it was at first

 private:
  friend class SpringManager;

  // `carry` is how far the space in which it is simulated has moved.
  void Simulate(const SpringManager& manager, float seconds, const Vec3& carry);
  void Start(const Vec3& root, const Vec3& posed);
  void Step(const SpringManager& manager, const Vec3& root, const Vec3& posed, float seconds);
  Vec3 Limited(Vec3 direction, const Vec3& posed) const;
  Vec3 Collided(const SpringManager& manager, Vec3 point) const;

  std::optional<Vec3> tip;  // in the world; empty: it starts from the pose
  Vec3 velocity;
  Vec3 lastRoot;  // where the bone and the animated way to its tip were in the last frame
  Vec3 lastPosed;
  std::vector<float> lengthLimits;
};

// Simulates the spring bones below its object, after the IK. While it is disabled they keep the animated pose.
class SpringManager : public Component, public SpringManagerSettings {
 public:
  void Fields(FieldVisitor& f) override;

  // Those of `bones`, or without any, all below it that no other manager is nearer to.
  std::vector<Ref<SpringBone>> OwnBones() const;
  // Looks for its bones again, after the tree or `bones` has changed.
  void FindBones();
  // The tips start from the animated pose again: after a body was put somewhere else.
  void ResetTips();
  void Simulate();

  Ref<SceneObject> rootTransform;      // whose moves count as those of the whole body; empty: its object
  std::vector<Ref<SpringBone>> bones;  // each before those below it

 private:
  friend class SpringBone;

  void OnEnable() override { FindBones(); }

  std::vector<Ref<SpringBone>> simulated;
  Vec3 lastPosition;
  Vec3 wind;
};

}  // namespace Qel
