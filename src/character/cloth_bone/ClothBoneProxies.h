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

// A capsule on its node that the bones of the groups which list it stay out of.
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
  int phase = 0;     // lower phases are solved first, and those below 1 never
  float length = 0;  // captured with the rest pose
};

// Chains of cloth bones that swing together. While it is enabled it owns their solver, and ClothBoneSystem advances
// that after the animation and the IK.
class ClothBoneGroupProxy : public Component, public ClothBoneGroupSettings {
 public:
  void Fields(FieldVisitor& f) override;

  // Takes the present pose as the rest pose, and starts again: after its lists have changed.
  void ReInitialize();
  void UpdateGroundCollisionParameters(bool collides, float height);
  // A suspended group costs nothing, and its bones keep their animated pose. This is the switch of the level of
  // detail; the component's own switch belongs to the quality setting.
  void SetSuspended(bool suspended);
  bool IsSuspended() const { return isSuspended; }

  std::vector<Ref<ClothBoneProxy>> bones;  // each before its children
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

  void ReadPoses();
  void WritePoses() const;

  ClothBoneSolver solver;
  std::vector<Ref<SceneObject>> readNodes;  // by the solver's reads
  std::vector<Ref<SceneObject>> boneNodes;  // by its bones
  bool isDirty = true;                      // the rest pose has not been captured yet
  bool isSuspended = false;
  bool startsAgain = true;  // the bones start from their nodes at the next read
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
  float period = 1.5f;      // of the swing, in seconds
  float spinPeriod = 1.5f;  // in which the swing's direction turns once; 0: it stays along the up axis

 private:
  Vec3 value;
  float currentTime = 0;
  float spinTime = 0;
};

}  // namespace Qel
