/*
 * Two frame passes drive every enabled actor: one updates animator, aim and shadow, in that order,
 * and the other measures in fixed steps how the player's body has moved. OnCreate finds the
 * animator and the player, OnStart prepares outline, IK and animation, and OnDestroy lets go of
 * the combined mesh and the weapon assets. Bones are looked up in one dictionary, and effects are
 * attached through a dummy hip bone that is made on first use.
 */
#include "actor/Actor.h"

#include "actor/ActorHelpers.h"
#include "actor/ActorModel.h"
#include "actor/IActorOwner.h"
#include "engine/frame/Frame.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/rig/AimIK.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

constexpr float DefaultHeight = 1.8f;

const Registered<Actor> registered;

const FramePass actorSystem(FrameStage::Simulation, "Actors",
                            [] { ForEachEnabled<Actor>([](Actor& actor) { actor.UpdateFromSystem(Time::Delta()); }); });
const FramePass velocitySystem(FrameStage::FixedSimulation, "Actor velocities", [] {
  ForEachEnabled<Actor>([](Actor& actor) { actor.FixedUpdateFromSystem(Time::Delta()); });
});

}  // namespace

Actor::Actor() : model(std::make_unique<Model>()) {}
// Defined here because the header only declares Model, and the unique_ptr needs the whole type to
// delete it.
Actor::~Actor() = default;

void Actor::WeaponHolsterInfo::Fields(FieldVisitor& f) { f("enable", enable); }

void Actor::WeaponInfo::Fields(FieldVisitor& f) {
  f("identifier", identifier);
  f("bone", bone);
  f("kind", kind);
  f("pathFormat", pathFormat);
}

void Actor::Fields(FieldVisitor& f) {
  f("character", character);
  f("MergedSkinnedMeshRenderer", MergedSkinnedMeshRenderer);
  f("lodSkinnedMeshRenderer", lodSkinnedMeshRenderer);
  f("outlineMaterial", outlineMaterial);
  f("weaponHolsterInfos", weaponHolsterInfos);
  f("weaponInfos", weaponInfos);
  f("uniqueEffectInfos", uniqueEffectInfos);
  f("effectScale", effectScale);
  f("animatorMoveParamDampTime", animatorMoveParamDampTime);
  f("aimFrontLegType", aimFrontLegType);
  f("actionFrontLegType", actionFrontLegType);
  f("emotionAnimationClips", emotionAnimationClips);
  f("aimIK", aimIK);
  f("aimTargetControlTransform", aimTargetControlTransform);
  f("aimTargetControlLocalPlayerTransformAdjust", aimTargetControlLocalPlayerTransformAdjust);
  f("aimTargetTransform", aimTargetTransform);
  f("aimTargetMoveTowardDelta", aimTargetMoveTowardDelta);
  f("aimTargetMoveInterpolation", aimTargetMoveInterpolation);
  f("aimIKWeightInterpolation", aimIKWeightInterpolation);
  f("aimIKWeightReturnInterpolation", aimIKWeightReturnInterpolation);
}

void Actor::OnCreate() {
  animator = object->GetInChildren<Animator>();
  // A player that the creator has already set takes precedence over one among the parents.
  if (!player) player = object->GetInParents<IActorOwner>();
}

void Actor::OnStart() {
  InitOutline();
  InitIK();
  InitAnimation();
}

void Actor::OnDestroy() {
  DestroyCombinedMesh();
  model->weaponAssets.clear();
}

void Actor::UpdateFromSystem(float deltaTime) {
  UpdateAnimator(deltaTime);
  UpdateAimIK(deltaTime, /*initialize=*/false);
  UpdateShadow();
}

void Actor::FixedUpdateFromSystem(float deltaTime) {
  if (!player) return;
  const Vec3 position = player->ActorBody()->Position();
  // The first step has no earlier position, and a step without time would divide by zero, so both
  // leave the velocity as it is. Moving 0.1 metres in 0.02 seconds gives 5 metres a second.
  if (deltaTime > 0 && previousPosition) positionBaseVelocity = (position - *previousPosition) / deltaTime;
  previousPosition = position;
}

Ref<SceneObject> Actor::GetBoneByName(std::string_view boneName) const {
  return boneName.empty() ? referenceBone : bones.Find(boneName);
}

RecycledVector<Ref<SceneObject>> Actor::GetBonesByName(std::string_view boneName) {
  RecycledVector<Ref<SceneObject>> found;
  for (const Ref<SceneObject>& bone : bones.All(boneName)) {
    // Empty references in the dictionary are left out, so the result may be shorter than the list
    // of entries, or empty.
    if (bone) found.push_back(bone);
  }
  return found;
}

void Actor::ResetBonesDictionary() { bones.Clear(); }

Ref<SceneObject> Actor::GetDummyHipBone() {
  if (dummyHipBone) return dummyHipBone;
  dummyHipBone = SceneObject::Create("DummyHipBone");
  dummyHipBone->Add<DummyHipBone>()->Setup(this);
  dummyHipBone->SetParent(object, Keep::WorldPose);
  // Set after the parent, so that it counts in the actor's space: half the height above its
  // origin, which is 0.9 for the default of 1.8.
  dummyHipBone->SetLocalPosition({0, GetCharacterHeight() / 2, 0});
  return dummyHipBone;
}

void Actor::AddFxToBone(SceneObject& effect, const std::string& boneName, Game::FxBone::AttachType attachType) {
  GetDummyHipBone()->Get<DummyHipBone>()->AddFxToBone(effect, boneName, attachType);
}

float Actor::GetCharacterHeight() const {
  // The default stands in both when there is no player and when the player gives no height.
  return player ? player->CharacterHeight().value_or(DefaultHeight) : DefaultHeight;
}

const IFxPlayer* Actor::FxPlayer() const { return player.Get(); }

}  // namespace Qel
