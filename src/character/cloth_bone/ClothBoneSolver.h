#pragma once

#include <vector>

#include "character/cloth_bone/ClothBoneMath.h"

namespace Qel {

class FieldVisitor;

// The settings that all bones of a group share.
struct ClothBoneGroupSettings {
  void Fields(FieldVisitor& f);
  bool operator==(const ClothBoneGroupSettings&) const = default;

  Vec3 externalAcceleration{0, -10, 0};
  float damping = 0.05f;  // the part of its velocity that a bone loses in each step
  int iterationCount = 2;
  int maxPhase = 0;  // only for tools; the solver does not read it
  bool groundCollision = false;
  float groundHeight = 0;
};

// The settings of one cloth bone, which the solver treats as a particle.
struct ClothBoneSettings {
  void Fields(FieldVisitor& f);
  bool operator==(const ClothBoneSettings&) const = default;
  bool IsPinned() const { return !(inverseMass > 0); }

  float inverseMass = 1;  // 0 or less: it follows its animated node
  float radius = 0.1f;
  float bendingStiffness = 0;  // how strongly it pulls its children to their rest offsets
  float additionalAccelerationWeight = 1;
};

// A capsule that cloth bones stay out of, in its node's space.
struct ClothBoneCapsule {
  void Fields(FieldVisitor& f);
  bool operator==(const ClothBoneCapsule&) const = default;

  Vec3 center;
  float radius = 0.5f;
  float height = 1;  // with the caps
  CapsuleColliderAxis axis = CapsuleColliderAxis::Y;
};

// How a frame is cut into steps of the solver. The remainder is not carried over.
struct ClothBoneSteps {
  static constexpr float TimeStepThreshold = 1.0f / 30;
  static constexpr int UpdateCountThreshold = 3;

  // `seconds` is scaled game time. There are no steps while the game is paused.
  static ClothBoneSteps Of(float seconds, float timeScale);

  int count = 0;
  float timeStep = 0;
};

// The position-based simulation of one group. It does not use the scene, so any thread may advance it.
struct ClothBoneSolver {
  static constexpr int None = -1;

  struct Pose {
    Vec3 position;
    Quat rotation;
  };
  // The world pose of an animated node: a chain's parent, a pinned bone or a collider.
  struct PositionRotationRead {
    Pose last;
    Pose current;
    Pose interpolated;
  };
  struct Bone : ClothBoneSettings {
    int parentRead = None;  // only for the head of a chain
    int ownRead = None;     // only for a pinned bone
    std::vector<int> children;
    Pose initialLocal;
    Vec3 position;
    Vec3 nextPosition;
    Vec3 velocity;
    Quat rotation;
  };
  struct Collider : ClothBoneCapsule {
    int read = None;
    ClothCapsule shape;
  };
  struct StretchConstraint {
    int bone0 = None;
    int bone1 = None;
    float stiffness = 1;
    int phase = 1;
    float length = 0;
  };

  // Simulates one frame, during which the animated nodes move from `last` to `current`.
  void Advance(const ClothBoneGroupSettings& group, ClothBoneSteps steps, const Vec3& additionalAcceleration);

  std::vector<PositionRotationRead> reads;
  std::vector<Bone> bones;
  std::vector<Collider> colliders;
  std::vector<StretchConstraint> stretchConstraints;  // sorted by phase

 private:
  void Interpolate(float factor);
  void Integrate(const ClothBoneGroupSettings& group, const Vec3& additionalAcceleration, float timeStep);
  void SolveBendingConstraint(float timeStep);
  void SolveCollisionConstraints(const ClothBoneGroupSettings& group);
  void SolveStretchConstraints();
  void FollowTheLeader();
  void ApplyNextPosition(const ClothBoneGroupSettings& group, float timeStep);
  template <class PlaceChild>
  void WalkChains(PlaceChild placeChild);
  template <class PlaceChild>
  void WalkChain(Bone& bone, const Quat& parentRotation, PlaceChild placeChild);
};

}  // namespace Qel
