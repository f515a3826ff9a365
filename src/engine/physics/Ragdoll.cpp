/*
 * Lets a character's bones follow physics bodies. OnCreate finds the bones and notes their rest
 * pose, Begin builds a separate tree of limbs with capsules and joints at the bones' present pose,
 * and PoseBones blends the bones from their animated pose towards the limbs by `weight`. Limbs
 * must be listed with parents before children, both for the joints and for posing.
 */
#include "engine/physics/Ragdoll.h"

#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

constexpr int AfterTheSolvers = 1000;
constexpr float LimbDrag = 0.1f;
constexpr float LimbAngularDrag = 4;  // stands for the stiffness of flesh

const Registered<Ragdoll> registered;
const FramePass posing(
    Stage::InverseKinematics, "Ragdolls", [] { ForEachEnabled<Ragdoll>(&Ragdoll::PoseBones); }, AfterTheSolvers);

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
  // Rest rotations and reaches are kept in this object's axes, so the object may face any way when
  // it is created.
  const Quat toOwnAxes = glm::conjugate(object->Rotation());
  for (const Limb& limb : limbs) {
    const Ref<SceneObject> bone = object->FindDeepChild(limb.bone);
    // Without an end bone the measured distance is zero, and the limb's own reach gives the whole
    // length.
    const Ref<SceneObject> end = limb.endBone.empty() ? bone : object->FindDeepChild(limb.endBone);
    if (!bone || !end) {
      Log::Warning("{}: there is no bone '{}'", Describe(), bone ? limb.endBone : limb.bone);
      continue;
    }
    const Vec3 reach = toOwnAxes * (end->Position() - bone->Position()) + limb.reach;
    parts.push_back({limb, bone, toOwnAxes * bone->Rotation(), reach});
  }
}

void Ragdoll::Begin(const Vec3& velocity) {
  End();
  weight = 1;
  bodies = SceneObject::Create(object->name + " Ragdoll");
  bodies->SetSide(object->WorldSide());
  for (Part& part : parts) {
    if (!part.bone) continue;
    MakeBody(part);
    part.body->velocity = velocity;
  }
}

void Ragdoll::MakeBody(Part& part) {
  const Ref<SceneObject> limb = SceneObject::Create(part.limb.bone, bodies);
  // Taking off the rest rotation leaves a limb whose axes match the object's in the rest pose.
  // That is why part.reach can be used as a local vector below. PoseBones puts the rotation back.
  limb->SetPose(part.bone->Position(), part.bone->Rotation() * glm::conjugate(part.restRotation));

  const Ref<SceneObject> flesh = SceneObject::Create("Flesh", limb);
  flesh->SetLayer(Layers::Named(layer));
  flesh->SetLocalPose(part.reach / 2.0f, FromToRotation(Axis::Up, part.reach));
  const Ref<CapsuleCollider> capsule = flesh->Add<CapsuleCollider>();
  capsule->SetRadius(part.limb.radius);
  // The capsule sticks out by half a radius at both ends: a reach of 0.4 with radius 0.1 gives a
  // height of 0.5.
  capsule->SetHeight(glm::length(part.reach) + part.limb.radius);

  if (const Ref<Rigidbody> above = BodyAbove(*part.bone)) {
    const Ref<Joint> joint = limb->Add<Joint>();
    joint->connectedBody = above;
    joint->minAngles = part.limb.minAngles;
    joint->maxAngles = part.limb.maxAngles;
    // In the rest pose all limbs have the same axes, so the relative rotation is the identity.
    // Left unset, the angles would count from whatever pose the animation had at the start.
    joint->restRotation = Quat();
  }

  part.body = limb->Add<Rigidbody>();
  part.body->mass = part.limb.mass;
  part.body->drag = LimbDrag;
  part.body->angularDrag = LimbAngularDrag;
  part.body->interpolate = true;
}

// Climbs past bones that have no limb to the nearest one that has. Its body is null if it hasn't
// been made yet.
Ref<Rigidbody> Ragdoll::BodyAbove(const SceneObject& bone) const {
  for (Ref<SceneObject> above = bone.Parent(); above; above = above->Parent()) {
    const auto part = std::ranges::find(parts, above, &Part::bone);
    if (part != parts.end()) return part->body;
  }
  return nullptr;
}

void Ragdoll::End() { DestroyNow(std::exchange(bodies, nullptr)); }

Ref<Rigidbody> Ragdoll::BodyOf(std::string_view bone) const {
  const auto part = std::ranges::find_if(parts, [bone](const Part& each) { return each.limb.bone == bone; });
  return part == parts.end() ? nullptr : part->body;
}

void Ragdoll::Freeze() {
  if (bodies) bodies->SetActive(false);
}

// Limbs blend in their parent's space, so that they bend on the way from one pose to the other and don't stretch.
void Ragdoll::PoseBones() {
  if (!IsLimp() || weight <= 0) return;
  std::vector<RigidPose> animated;
  for (const Part& part : parts) {
    if (!part.bone || !part.body) continue;
    animated.push_back({part.bone->LocalPosition(), part.bone->LocalRotation()});
    const SceneObject& limb = *part.body->object;
    // A limb with none above it places its bone. The others keep their animated offset from the
    // parent bone and take just the rotation.
    if (!BodyAbove(*part.bone)) part.bone->SetPosition(limb.Position());
    part.bone->SetRotation(limb.Rotation() * part.restRotation);
  }
  // Blending waits until all bones have their physical pose, because a blended parent would change
  // the local rotation that its child gets. This loop must skip the same parts as the first to
  // stay in step with `animated`.
  auto pose = animated.begin();
  for (const Part& part : parts) {
    if (!part.bone || !part.body) continue;
    part.bone->SetLocalPose(Lerp(pose->position, part.bone->LocalPosition(), weight),
                            Slerp(pose->rotation, part.bone->LocalRotation(), weight));
    ++pose;
  }
}

}  // namespace Qel
