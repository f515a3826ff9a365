#pragma once

#include "character/cloth_bone/ClothBoneSolver.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// Makes its node a cloth bone. A group must list it.
class ClothBoneProxy : public Component, public ClothBoneSettings {
 public:
  void Fields(FieldVisitor& f) override { ClothBoneSettings::Fields(f); }

  ClothBoneSolver::Pose initialLocal;  // the rest pose, which its group captures
};

// A capsule collider for cloth bones. It affects the groups that list it.
class ClothBoneCapsuleColliderProxy : public Component, public ClothBoneCapsule {
 public:
  void Fields(FieldVisitor& f) override { ClothBoneCapsule::Fields(f); }
};

// Keeps two bones of a group as far apart as they are at rest.
struct ClothBoneStretchConstraintProxy {
  void Fields(FieldVisitor& f);

  Ref<ClothBoneProxy> bone0;
  Ref<ClothBoneProxy> bone1;
  float stiffness = 1;
  int phase = 0;     // lower phases are solved first; a phase below 1 is never solved
  float length = 0;  // captured with the rest pose
};

// Chains of cloth bones that swing together. While it is enabled it owns their solver, and ClothBoneSystem advances
// that after the animation and the IK.
class ClothBoneGroupProxy : public Component, public ClothBoneGroupSettings {
 public:
  void Fields(FieldVisitor& f) override;

  // Captures the current pose as the rest pose and restarts. Call it after changing the lists.
  void ReInitialize();
  void UpdateGroundCollisionParameters(bool collides, float height);
  // A suspended group costs nothing, and its bones keep their animated pose. The level of detail sets this.
  void SetSuspended(bool suspended);
  bool IsSuspended() const { return isSuspended; }

  std::vector<Ref<ClothBoneProxy>> bones;  // parents first
  std::vector<ClothBoneStretchConstraintProxy> stretchConstraints;
  std::vector<Ref<ClothBoneCapsuleColliderProxy>> capsuleColliders;

 private:
  friend class ClothBoneSystem;

  void OnEnable() override { Initialize(); }
  void Initialize();
  void CaptureRestPose();
  void AddBone(const ClothBoneProxy& proxy);
  void AddStretchConstraints();
  int AddRead(const Ref<SceneObject>& node);
  int IndexOf(const Ref<SceneObject>& boneNode) const;

  void StashTransforms();
  void UnstashTransforms() const;

  ClothBoneSolver solver;
  std::vector<Ref<SceneObject>> readNodes;  // same order as solver.reads
  std::vector<Ref<SceneObject>> boneNodes;  // same order as solver.bones
  bool isDirty = true;                      // the rest pose has not been captured yet
  bool isSuspended = false;
  bool needsRestart = true;  // the bones start from their nodes at the next read
};

// A wind that swings about its node's forward axis, and blows at every cloth bone in the world.
class ClothBoneAdditionalAccelerationProxy : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  const Vec3& Value() const { return value; }

  float weight = 0;
  float strength = 100;
  float amplitude = 1;
  float period = 1.5f;      // seconds for one swing
  float spinPeriod = 1.5f;  // seconds for one turn of the swing's direction; with 0 it stays along the up axis

 private:
  // Advances the timers. Returns false if the wind is off.
  bool CalcOffset();
  Vec3 GetForceOnBone() const;

  Vec3 value;
  Vec3 offsetVector;
  float currentTime = 0;
  float spinTime = 0;
};

}  // namespace Qel
