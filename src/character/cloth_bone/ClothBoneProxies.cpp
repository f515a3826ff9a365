/*
 * Builds a solver from the components on scene nodes and carries poses between the two each frame.
 * Initialize flattens the listed bones, colliders and stretch constraints into arrays linked by
 * index, with readNodes and boneNodes remembering which node stands behind each entry. In a frame,
 * StashTransforms reads the animated nodes, the solver advances, and UnstashTransforms turns the
 * result into pose edits. The needsRestart flag ties these together: whatever breaks the
 * continuity of the motion sets it, and the next stash puts the bones back on their nodes. The
 * wind component computes a separate acceleration that is added to the solver's input.
 */
#include "character/cloth_bone/ClothBoneProxies.h"

#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/rig/PoseEdits.h"

namespace Qel {
namespace {

constexpr int None = ClothBoneSolver::None;
constexpr float TeleportMetres = 3;
constexpr float MinWindWeight = 0.0001f;
constexpr float MinWindPeriod = 0.001f;

const Registered<ClothBoneProxy, ClothBoneCapsuleColliderProxy, ClothBoneGroupProxy,
                 ClothBoneAdditionalAccelerationProxy>
    registered;

}  // namespace

void ClothBoneStretchConstraintProxy::Fields(FieldVisitor& f) {
  f("bone0", bone0);
  f("bone1", bone1);
  f("stiffness", stiffness);
  f("phase", phase);
}

void ClothBoneGroupProxy::Fields(FieldVisitor& f) {
  ClothBoneGroupSettings::Fields(f);
  f("bones", bones);
  f("stretchConstraints", stretchConstraints);
  f("capsuleColliders", capsuleColliders);
}

void ClothBoneGroupProxy::ReInitialize() {
  isDirty = true;
  Initialize();
}

void ClothBoneGroupProxy::UpdateGroundCollisionParameters(bool collides, float height) {
  groundCollision = collides;
  groundHeight = height;
}

// Resuming alone does not clear the restart. No poses are read while the group is suspended, so
// the old positions would otherwise count as one frame's movement.
void ClothBoneGroupProxy::SetSuspended(bool suspended) {
  isSuspended = suspended;
  needsRestart = needsRestart || suspended;
}

// The rest pose is captured once and survives disabling and enabling, unless ReInitialize marks it
// dirty. It must come first, because AddBone and AddStretchConstraints copy it into the solver.
// Bone and collider settings are copied too, so later changes to them need another Initialize,
// while the group's own settings are passed to the solver each frame.
void ClothBoneGroupProxy::Initialize() {
  if (std::exchange(isDirty, false)) CaptureRestPose();
  solver = {};
  readNodes.clear();
  boneNodes.clear();
  for (const Ref<ClothBoneProxy>& bone : bones) {
    if (bone) AddBone(*bone);
  }
  for (const Ref<ClothBoneCapsuleColliderProxy>& collider : capsuleColliders) {
    if (collider) solver.colliders.push_back({*collider, AddRead(collider->object)});
  }
  AddStretchConstraints();
  needsRestart = true;
}

void ClothBoneGroupProxy::CaptureRestPose() {
  for (const Ref<ClothBoneProxy>& bone : bones) {
    if (bone) bone->initialLocal = {bone->object->LocalPosition(), bone->object->LocalRotation()};
  }
  for (ClothBoneStretchConstraintProxy& each : stretchConstraints) {
    // Measured between world positions, so the scale of the nodes is already included.
    if (each.bone0 && each.bone1)
      each.length = glm::distance(each.bone0->object->Position(), each.bone1->object->Position());
  }
}

// A parent that comes later in the list is added first, so that the solver's bones are in tree order.
void ClothBoneGroupProxy::AddBone(const ClothBoneProxy& proxy) {
  const Ref<SceneObject> parent = proxy.object->Parent();
  // Already added, either because the list repeats it or because one of its children came earlier
  // and pulled it in.
  if (IndexOf(proxy.object) != None) return;
  if (!parent) return Log::Warning("{}: a chain of cloth bones needs a parent to hang from", proxy.Describe());
  const Ref<ClothBoneProxy> parentProxy = parent->Get<ClothBoneProxy>();
  // Only a parent that this group lists is simulated with it. Under any other parent the bone
  // becomes the head of a chain and follows the animated node.
  if (parentProxy && std::ranges::count(bones, parentProxy) > 0) AddBone(*parentProxy);

  ClothBoneSolver::Bone bone{proxy};
  // The solver works in world units and knows no scale. A rest offset of 0.1 under a parent scaled
  // by 2 becomes 0.2.
  bone.initialLocal = {proxy.initialLocal.position * parent->WorldScale(), proxy.initialLocal.rotation};
  if (proxy.IsPinned()) bone.ownRead = AddRead(proxy.object);
  if (const int parentIndex = IndexOf(parent); parentIndex != None) {
    // The size before the push_back below is the index that this bone is about to get.
    solver.bones[parentIndex].children.push_back(static_cast<int>(solver.bones.size()));
  } else {
    bone.parentRead = AddRead(parent);
  }
  solver.bones.push_back(std::move(bone));
  boneNodes.push_back(proxy.object);
}

void ClothBoneGroupProxy::AddStretchConstraints() {
  for (size_t i = 0; i < stretchConstraints.size(); ++i) {
    const auto& [bone0, bone1, stiffness, phase, length] = stretchConstraints[i];
    const int index0 = bone0 ? IndexOf(bone0->object) : None;
    const int index1 = bone1 ? IndexOf(bone1->object) : None;
    // This covers an empty reference as well as a bone that AddBone turned away. The other
    // constraints are still added.
    if (index0 == None || index1 == None) {
      Log::Error("{}: StrechConstraint {} have invalid bone.", Describe(), i);
    } else if (phase >= 1) {
      solver.stretchConstraints.push_back({index0, index1, stiffness, phase, length});
    }
  }
  // Stable, so constraints of the same phase keep their order in the list.
  std::ranges::stable_sort(solver.stretchConstraints, {}, &ClothBoneSolver::StretchConstraint::phase);
}

// Nodes are shared: one that is both a chain's parent and a collider gets a single read. Both
// lists grow together, which keeps their indices equal.
int ClothBoneGroupProxy::AddRead(const Ref<SceneObject>& node) {
  const auto index = std::ranges::find(readNodes, node) - readNodes.begin();
  if (index == std::ssize(readNodes)) {
    readNodes.push_back(node);
    solver.reads.emplace_back();
  }
  return static_cast<int>(index);
}

int ClothBoneGroupProxy::IndexOf(const Ref<SceneObject>& boneNode) const {
  const auto found = std::ranges::find(boneNodes, boneNode);
  return found == boneNodes.end() ? None : static_cast<int>(found - boneNodes.begin());
}

void ClothBoneGroupProxy::StashTransforms() {
  for (size_t i = 0; i < readNodes.size(); ++i) {
    ClothBoneSolver::PositionRotationRead& read = solver.reads[i];
    read.last = read.current;
    // A node that is gone keeps its last pose, so whatever hangs from it or collides with it
    // stands still.
    if (readNodes[i]) read.current = {readNodes[i]->Position(), readNodes[i]->Rotation()};
    // Reset after a teleport, or the cloth would lash out. This also catches NaN, which would otherwise stay for good.
    if (!(glm::distance(read.last.position, read.current.position) < TeleportMetres)) needsRestart = true;
  }
  if (!std::exchange(needsRestart, false)) return;
  // With both poses equal, the solver's steps do not sweep the parents and colliders across the
  // jump.
  for (ClothBoneSolver::PositionRotationRead& read : solver.reads) read.last = read.current;
  for (size_t i = 0; i < boneNodes.size(); ++i) {
    if (!boneNodes[i]) continue;
    ClothBoneSolver::Bone& bone = solver.bones[i];
    bone.position = bone.nextPosition = boneNodes[i]->Position();
    bone.velocity = {};
    bone.rotation = boneNodes[i]->Rotation();
  }
}

void ClothBoneGroupProxy::UnstashTransforms() const {
  PoseEdits& edits = *PoseEdits::I();
  for (size_t i = 0; i < boneNodes.size(); ++i) {
    if (!boneNodes[i]) continue;
    const ClothBoneSolver::Bone& bone = solver.bones[i];
    // Pinned bones keep their animated position. For the others the edit is the difference from
    // where the node is now.
    if (!bone.IsPinned()) edits.Move(*boneNodes[i], bone.position - boneNodes[i]->Position());
    // The solver turns a bone only towards its children, so the last bone of a chain has no
    // simulated rotation to write.
    if (!bone.children.empty()) edits.SetRotation(*boneNodes[i], bone.rotation);
  }
}

void ClothBoneAdditionalAccelerationProxy::Fields(FieldVisitor& f) {
  f("weight", weight);
  f("strength", strength);
  f("amplitude", amplitude);
  f("period", period);
  f("spinPeriod", spinPeriod);
}

void ClothBoneAdditionalAccelerationProxy::FrameStep() { value = CalcOffset() ? GetForceOnBone() : Vec3(); }

bool ClothBoneAdditionalAccelerationProxy::CalcOffset() {
  // Also keeps the division by the period in GetForceOnBone away from zero. The timers stand still
  // while the wind is off.
  if (weight <= MinWindWeight || period <= MinWindPeriod) return false;
  currentTime = Repeat(currentTime + Time::Delta(), period);
  offsetVector = object->Up();
  if (std::abs(spinPeriod) > MinWindPeriod) {
    spinTime = Repeat(spinTime + Time::Delta(), std::abs(spinPeriod));
    // The timer runs on the absolute period but the division keeps the sign, so a negative period
    // turns the other way. With -1.5 and a spinTime of 0.375 the angle is -Pi / 2, which points
    // the offset down instead of up.
    const float angle = spinTime * 2 * Pi / spinPeriod;
    offsetVector = std::cos(angle) * object->Right() + std::sin(angle) * object->Up();
  }
  offsetVector *= amplitude;
  return true;
}

Vec3 ClothBoneAdditionalAccelerationProxy::GetForceOnBone() const {
  if (weight * strength <= MinWindWeight) return {};
  const float timeFactor = currentTime * 2 * Pi / period;
  // Normalizing keeps the force equally strong through the swing, so the amplitude changes only
  // its direction. With amplitude 1, a quarter of the period gives a sine of 1 and a wind 45
  // degrees off the forward axis.
  return weight * strength * Normalized(object->Forward() + std::sin(timeFactor) * offsetVector);
}

}  // namespace Qel
