/*
 * Swaps part of a skeleton for jointed rigid bodies and copies their motion back onto the bones.
 * OnCreate resolves the limbs while the skeleton is at rest, Begin builds a body for each part
 * from the current pose, and PoseBones blends the bones towards those bodies in each frame until
 * End destroys them. The bodies hang below a separate root, whose existence is what counts as
 * being limp.
 */
#include "engine/rig/Ragdoll.h"

#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "engine/rig/PoseEdits.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

constexpr int AfterTheSolvers = 1000;
constexpr float LimbDrag = 0.1f;
constexpr float LimbAngularDrag = 4;  // imitates the stiffness of joints

const Registered<Ragdoll> registered;
const FramePass posing(
    FrameStage::InverseKinematics, "Ragdolls", [] { ForEachEnabled<Ragdoll>(&Ragdoll::PoseBones); }, AfterTheSolvers);

}  // namespace

void Ragdoll::Limb::Fields(FieldVisitor& f) {
  f("bone", bone);
  f("endBone", endBone);
  f("reach", reach);
  f("radius", radius);
  f("mass", mass);
  f("minAngles", minAngles);
  f("maxAngles", maxAngles);
}

void Ragdoll::Fields(FieldVisitor& f) {
  f("limbs", limbs);
  f("layer", layer);
}

void Ragdoll::OnCreate() {
  for (const Limb& limb : limbs) {
    const Ref<SceneObject> bone = object->FindDeepChild(limb.bone);
    const Ref<SceneObject> end = limb.endBone.empty() ? bone : object->FindDeepChild(limb.endBone);
    if (!bone || !end) {
      Log::Warning("{}: there is no bone '{}'", Describe(), bone ? limb.endBone : limb.bone);
      continue;
    }
    // The conjugate brings the offset into the bone's own axes. Without an end bone, `end` is the
    // bone itself, the offset is zero and `limb.reach` alone counts.
    const Vec3 reach = glm::conjugate(bone->Rotation()) * (end->Position() - bone->Position()) + limb.reach;
    parts.push_back({limb, bone, bone->Rotation(), reach});
  }
}

void Ragdoll::Begin(const Vec3& velocity) {
  // A second Begin thus replaces the old bodies instead of adding to them.
  End();
  weight = 1;
  bodies = SceneObject::Create(object->name + " Ragdoll");
  bodies->SetSide(object->WorldSide());
  std::erase_if(parts, [](const Part& part) { return !part.bone; });
  // List order matters: the joint made for a part connects to the body of the part above, which
  // must exist by then.
  for (Part& part : parts) {
    MakeBody(part);
    part.body->velocity = velocity;
  }
}

void Ragdoll::MakeBody(Part& part) {
  const Ref<SceneObject> limb = SceneObject::Create(part.limb.bone, bodies);
  limb->SetPose(part.bone->Position(), part.bone->Rotation());

  const Ref<SceneObject> flesh = SceneObject::Create("Flesh", limb);
  flesh->SetLayer(Layers::Named(layer));
  // The capsule sits on a child of its own, halfway along the reach and with its up axis turned
  // along it. A reach of 0.4 with a radius of 0.08 gives a centre at 0.2 and a height of 0.48.
  flesh->SetLocalPose(part.reach / 2.0f, FromToRotation(Axis::Up, part.reach));
  const Ref<CapsuleCollider> capsule = flesh->Add<CapsuleCollider>();
  capsule->SetRadius(part.limb.radius);
  capsule->SetHeight(glm::length(part.reach) + part.limb.radius);

  if (const Part* above = PartAbove(part)) {
    const Ref<Joint> joint = limb->Add<Joint>();
    joint->connectedBody = above->body;
    joint->minAngles = part.limb.minAngles;
    joint->maxAngles = part.limb.maxAngles;
    // Uses the rotations stored at creation, so the joint's rest doesn't depend on the pose in
    // which Begin finds the bones.
    joint->restRotation = glm::conjugate(above->restRotation) * part.restRotation;
  }

  part.body = limb->Add<Rigidbody>();
  part.body->mass = part.limb.mass;
  part.body->drag = LimbDrag;
  part.body->angularDrag = LimbAngularDrag;
  part.body->interpolate = true;
}

const Ragdoll::Part* Ragdoll::PartAbove(const Part& part) const {
  // Bones without a limb are skipped, so a limb can connect across them to one further up.
  for (Ref<SceneObject> above = part.bone->Parent(); above; above = above->Parent()) {
    const auto found = std::ranges::find(parts, above, &Part::bone);
    if (found != parts.end()) return &*found;
  }
  return nullptr;
}

void Ragdoll::End() { DestroyNow(std::exchange(bodies, nullptr)); }

Ref<Rigidbody> Ragdoll::BodyOf(std::string_view bone) const {
  const auto part = std::ranges::find_if(parts, [bone](const Part& each) { return each.limb.bone == bone; });
  return part == parts.end() ? nullptr : part->body;
}

void Ragdoll::Freeze() {
  // The root still exists, so IsLimp stays true and the bones keep following the limbs.
  if (bodies) bodies->SetActive(false);
}

// Finds the local poses that the bones would have if they followed their bodies fully. It puts the
// real bones there, reads them and puts them back, so the caller still finds the animated pose.
RecycledVector<RigidPose> Ragdoll::LimpLocalPoses() const {
  RecycledVector<RigidPose> poses;
  for (const Part& part : parts) {
    poses.push_back({part.bone->LocalPosition(), part.bone->LocalRotation()});
    // Other limbs keep their local positions, so that bodies drifting apart at a joint don't
    // stretch the skeleton.
    if (!PartAbove(part)) part.bone->SetPosition(part.body->object->Position());
    part.bone->SetRotation(part.body->object->Rotation());
  }
  // Restoring waits for a loop of its own: a limb's world rotation becomes a local one relative to
  // its parent, so the limbs above must still lie limp while those below are set.
  for (size_t i = 0; i < parts.size(); ++i) {
    SceneObject& bone = *parts[i].bone;
    // Leaves the limp pose in the list and takes out the animated one that the first loop saved
    // there.
    const RigidPose animated = std::exchange(poses[i], {bone.LocalPosition(), bone.LocalRotation()});
    bone.SetLocalPose(animated.position, animated.rotation);
  }
  return poses;
}

// Limbs blend in their parent's space, so that they bend on the way from one pose to the other and don't stretch.
void Ragdoll::PoseBones() {
  if (!IsLimp() || !(weight > 0)) return;
  std::erase_if(parts, [](const Part& part) { return !part.bone || !part.body; });
  const RecycledVector<RigidPose> limp = LimpLocalPoses();
  PoseEdits& edits = *PoseEdits::I();
  for (size_t i = 0; i < parts.size(); ++i) {
    SceneObject& bone = *parts[i].bone;
    const SceneObject& parent = *bone.Parent();
    // The gap is measured in the parent's space, but Move wants a way in the world. At a weight of
    // 0.25, a gap of 0.4 moves the bone by 0.1.
    edits.Move(bone, TransformVector(parent.LocalToWorld(), limp[i].position - bone.LocalPosition()) * Clamp01(weight));
    edits.SetRotation(bone, parent.Rotation() * Slerp(bone.LocalRotation(), limp[i].rotation, weight));
  }
}

}  // namespace Qel
