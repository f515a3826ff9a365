/*
 * Keeps effects on a character's bones and switches them on and off by what the animator plays.
 * Initialize builds one wrapper for each entry of the asset, CreateEffectsGroup marks those of a
 * group as wanted, and a task makes their objects once the actor and the effect manager are ready.
 * From then on FrameStep compares the animation's inputs with the last ones and shows or hides
 * effects when they differ, while AfterAnimationStep moves the active ones to their bones.
 * Wrappers point into the asset's list, so that list must not be resized while this component uses
 * it.
 */
#include "actor/events/MotionEffect.h"

#include "actor/Actor.h"
#include "actor/ActorHelpers.h"
#include "actor/IActorOwner.h"
#include "actor/events/EventPlacement.h"
#include "core/helpers/Collections.h"
#include "engine/assets/Settings.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"
#include "render/effects/EffectManager.h"
#include "render/effects/InOutEffect.h"
#include "render/fx/Fx.h"

namespace Qel {
namespace {

const Registered<MotionEffect> registered;
const RegisteredSettings<MotionEffectAsset> registeredAsset;

// Empty unless the effect's root has one.
RecycledVector<Ref<IInOutHandler>> InOutHandlersOf(const SceneObject& effect) {
  const Ref<Component> own = effect.Get<IInOutHandler>().As<Component>();
  // A disabled handler on the root counts as none, even if children have enabled ones. Hide then
  // switches the effect off at once.
  if (!own || !own->IsEnabled()) return {};
  RecycledVector<Ref<IInOutHandler>> handlers;
  effect.ForEachInChildren<IInOutHandler>(Inactive::Include,
                                          [&](IInOutHandler& handler) { handlers.emplace_back(&handler); });
  return handlers;
}

// Without its renderers, an effect goes on running unseen.
void SetDrawn(const SceneObject& effect, bool isDrawn) {
  effect.ForEachInChildren<Renderer>(Inactive::Include, [&](Renderer& renderer) { renderer.SetEnabled(isDrawn); });
}

}  // namespace

void MotionEffectSettings::Fields(FieldVisitor& f) {
  f("EffectName", EffectName);
  f("UniqueTag", UniqueTag);
  f("CreationGroup", CreationGroup);
  f("BoneName", BoneName);
  f("AnimationTagNames", AnimationTagNames);
  f("AnimationNames", AnimationNames);
  f("MotionNames", MotionNames);
  f("IsExclusive", IsExclusive);
  f("UpdateBackground", UpdateBackground);
  f("VisibilityType", VisibilityType);
  f("DoNotUpdateTransform", DoNotUpdateTransform);
  f("Position", Position);
  f("FixPosition", FixPosition);
  f("NotUseRootRotationForPosition", NotUseRootRotationForPosition);
  f("Rotation", Rotation);
  f("FixRotation", FixRotation);
  f("NotUseRootRotationForRotation", NotUseRootRotationForRotation);
  f("Scale", Scale);
  f("FixScale", FixScale);
  f("UseEffectScale", UseEffectScale);
}

void MotionEffectAsset::Fields(FieldVisitor& f) { f("Effects", Effects); }

// The clip names decide, not the unique tag: one name with this prefix is enough.
bool MotionEffect::EffectWrapper::IsDashEffect() const {
  return std::ranges::any_of(data->MotionNames, [](const std::string& name) { return name.starts_with("dash00_"); });
}

void MotionEffect::Fields(FieldVisitor& f) { f("motionEffectAsset", motionEffectAsset); }

void MotionEffect::Initialize() {
  // The flag is set first because CreateEffectsGroup, called at the end, calls Initialize again.
  // Without it the two would call each other endlessly.
  if (std::exchange(isInited, true)) return;
  animator = object->Get<Animator>();
  actor = object->Get<Actor>();
  parentTransform = object->FindDeepChild(Actor::ReferenceBoneName);
  // With this fallback, Create and Place can use parentTransform on a model that lacks the
  // reference bone.
  if (!parentTransform) parentTransform = object;
  if (!motionEffectAsset) return;
  for (const MotionEffectSettings& data : motionEffectAsset->Effects) {
    // Held by pointer, so an address handed out by GetUniqueEffect stays valid when the vector
    // grows.
    EffectWrapper& effect = *effects.emplace_back(std::make_unique<EffectWrapper>());
    effect.data = &data;
    effect.AnimationTagHashes = HashesOf(data.AnimationTagNames);
    effect.AnimationHashes = HashesOf(data.AnimationNames);
  }
  CreateEffectsGroup(CreationGroup::None);
}

void MotionEffect::Initialize(std::vector<AssetRef<Template>> effectTemplates, CreationGroup group) {
  // Stored before the group is asked for. Create looks at the templates when it runs, so they also
  // apply to effects of other groups that are still waiting to be made.
  templates = std::move(effectTemplates);
  CreateEffectsGroup(group);
}

void MotionEffect::CreateEffectsGroup(CreationGroup group) {
  Initialize();
  bool isAnyWanted = false;
  for (const auto& effect : effects) {
    // An effect that exists already is passed over, so asking for a group twice makes nothing
    // twice.
    if (effect->data->CreationGroup != group || effect->data->EffectName.empty() || effect->EffectObject) continue;
    effect->isWanted = isAnyWanted = true;
  }
  // Several tasks may wait at once. The first to get through makes all that is wanted, and the
  // others find nothing left.
  if (isAnyWanted && actor) CreateWhenReady().EndWith(this).Ignore();
}

MotionEffect::EffectWrapper* MotionEffect::GetUniqueEffect(UniqueTag tag) {
  const auto found = std::ranges::find(effects, tag, [](const auto& effect) { return effect->data->UniqueTag; });
  // None is the tag of ordinary effects, so a search for it would find one of those; it gives null
  // instead.
  return tag == UniqueTag::None || found == effects.end() ? nullptr : found->get();
}

// Waits frame by frame, and gives up if the actor goes away meanwhile. For a server's player it
// ends without making anything, and FrameStep then has nothing to do.
Task<> MotionEffect::CreateWhenReady() {
  while (actor && (!actor->isPartsCombined || !EffectManager::I())) co_await NextFrame();
  if (!actor || (actor->player && actor->player->ActorRole() == ActorType::Server)) co_return;
  for (const auto& effect : effects) {
    // The mark is cleared before the attempt, so an effect that could not be made is tried again
    // only when its group is asked for again.
    if (std::exchange(effect->isWanted, false)) Create(*effect);
  }
  // The new effects must be judged even if the animation has not changed. Empty inputs differ from
  // any others, so the next FrameStep goes through all effects.
  lastInputs.reset();
}

void MotionEffect::Create(EffectWrapper& effect) {
  const MotionEffectSettings& data = *effect.data;
  const Ref<SceneObject> viewerBone = FindViewerBone(data.BoneName);
  // The effect hangs on the viewer's bone or on parentTransform, not on the character's bone it
  // belongs to; Place carries it there each frame. If that bone is not found, or
  // DoNotUpdateTransform is set, it keeps the pose relative to this parent that it is made with.
  const Ref<SceneObject> parent = viewerBone ? viewerBone : parentTransform;
  effect.BoneTransform = viewerBone ? viewerBone : object->FindDeepChild(data.BoneName);
  if (templates) {
    effect.EffectObject = CreateFromTemplate(data, parent);
  } else {
    effect.EffectObject = EffectManager::I()->CreatePlayerEffect(
        actor->FxPlayer(), {.path = data.EffectName,
                            .position = parent->PointToWorld(data.Position),
                            .rotation = parent->Rotation() * FromEuler(data.Rotation),
                            .scale = data.Scale,
                            .parent = parent,
                            .selfManage = true});
  }
  if (!effect.EffectObject) return;
  actor->AddRendererCacheExclude(effect.EffectObject);
  effect.inOutEffect = effect.EffectObject->Get<InOutEffect>();
  // The same object is shown again and again, so playing out must not destroy it.
  if (effect.inOutEffect) effect.inOutEffect->inactivateInsteadDestroyWhenOut = true;
  // It starts hidden to agree with isShown, which is false at first: FrameStep acts only when that
  // value changes.
  data.UpdateBackground ? SetDrawn(*effect.EffectObject, false) : effect.EffectObject->SetActive(false);
}

Ref<SceneObject> MotionEffect::CreateFromTemplate(const MotionEffectSettings& data, Ref<SceneObject> parent) const {
  const auto found = std::ranges::find_if(
      *templates, [&](const AssetRef<Template>& each) { return each && each->Root().name == data.EffectName; });
  if (found == templates->end()) return nullptr;
  const Ref<SceneObject> effect = Instantiate(*found, parent);
  // Local to the parent, this is the same placement that the other branch of Create works out in
  // world space.
  effect->SetLocalPose(data.Position, FromEuler(data.Rotation));
  effect->SetLocalScale(data.Scale);
  if (const Ref<InOutEffect> inOut = effect->Get<InOutEffect>()) inOut->SetInitialScale(data.Scale);
  return effect;
}

void MotionEffect::OnDestroy() {
  // Effects on a viewer's bone can hang outside the character's tree and would outlive it.
  for (const auto& effect : effects) Destroy(effect->EffectObject);
}

AnimatorStateInfo MotionEffect::State() const {
  return animator ? AnimatorExtension::EnteredState(*animator) : AnimatorStateInfo();
}

std::string MotionEffect::GetCurrentClipName() const {
  return animator ? AnimatorExtension::GetMostWeightedClipName(*animator) : std::string();
}

void MotionEffect::FrameStep() {
  if (!animator || !actor || std::ranges::none_of(effects, [](const auto& each) { return bool(each->EffectObject); }))
    return;
  const AnimatorStateInfo state = State();
  // Speed enters only as a yes or no at the threshold of 0.4, so that a change from 0.5 to 0.7
  // causes no new pass over the effects, but one from 0.39 to 0.41 does.
  const Inputs inputs{state.tagHash, state.shortNameHash,
                      AnimatorExtension::GetMostWeightedClip(*animator, animatorClipInfoBuffer),
                      actor->moveSpeedRatio >= DashSpeedRatioThreshold, animator->IsEnabled()};
  if (std::exchange(lastInputs, inputs) != inputs) {
    for (const auto& effect : effects) {
      const bool isShown = effect->EffectObject && IsShown(*effect, inputs);
      // The result is stored even while the object is missing, and is false then, so an effect
      // that appears later counts as a change and gets its Show.
      if (std::exchange(effect->isShown, isShown) == isShown || !effect->EffectObject) continue;
      isShown ? Show(*effect) : Hide(*effect);
    }
  }
  // Saved last. From here until the animator moves on, TrigChangeState and its relatives report no
  // change.
  preState = state;
  isPreInTransition = animator->IsInTransition();
}

// One match in any of the three lists is enough, and IsExclusive turns the result round: a match
// hides such an effect and no match shows it. With a disabled animator nothing shows.
bool MotionEffect::IsShown(const EffectWrapper& effect, const Inputs& inputs) const {
  const bool isMatched = Contains(effect.AnimationTagHashes, inputs.tagHash) ||
                         Contains(effect.AnimationHashes, inputs.stateHash) ||
                         (inputs.clip && Contains(effect.data->MotionNames, inputs.clip->name));
  // Speed matters for starting, not for going on. At a ratio of 0.3 a dash effect that is not
  // playing stays hidden, while one that is playing remains.
  const bool isTooSlow =
      effect.IsDashEffect() && effect.inOutEffect && !effect.inOutEffect->IsPlaying() && !inputs.isFastEnough;
  return inputs.isAnimatorEnabled && isMatched != effect.data->IsExclusive && !isTooSlow;
}

void MotionEffect::Show(EffectWrapper& effect) {
  if (effect.data->UpdateBackground) SetDrawn(*effect.EffectObject, true);
  // Needed for background effects too, since playing out may have left the object inactive.
  effect.EffectObject->SetActive(true);
  for (const Ref<IInOutHandler>& handler : InOutHandlersOf(*effect.EffectObject)) handler->PlayIn(/*reset=*/false);
  Game::Fx::ApplyPlayerTag(effect.EffectObject, actor->FxPlayer());
}

void MotionEffect::Hide(EffectWrapper& effect) {
  const RecycledVector<Ref<IInOutHandler>> handlers = InOutHandlersOf(*effect.EffectObject);
  for (const Ref<IInOutHandler>& handler : handlers) handler->PlayOut(/*reset=*/false, 0);
  // With handlers the object stays on here, so that playing out can be seen. Without them there is
  // nothing to wait for.
  if (!handlers.empty()) return;
  effect.data->UpdateBackground ? SetDrawn(*effect.EffectObject, false) : effect.EffectObject->SetActive(false);
}

// Runs once the bones have this frame's pose; placing effects earlier would leave them a frame
// behind. A background effect is still placed while only its renderers are off.
void MotionEffect::AfterAnimationStep() {
  for (const auto& effect : effects) {
    if (!effect->EffectObject || !effect->EffectObject->IsActive()) continue;
    if (effect->BoneTransform && !effect->data->DoNotUpdateTransform) Place(*effect);
    // Raised after Place, so a listener can override the pose.
    effect->CustomUpdateEvent();
    if (effect->data->UniqueTag == UniqueTag::DashLine && effect->inOutEffect) {
      // The dash lines fade with the speed: a ratio of 0.7 gives 0.7, and anything above 1 gives
      // 1.
      effect->inOutEffect->alphaRate = Clamp01(actor->moveSpeedRatio);
    }
  }
}

void MotionEffect::Place(const EffectWrapper& effect) const {
  const MotionEffectSettings& data = *effect.data;
  const SceneObject& bone = *effect.BoneTransform;
  Vec3 position = bone.PointToWorld(data.Position);
  // The offset no longer turns with the bone. With NotUseRootRotationForPosition, an offset of (0,
  // 1, 0) stays one unit along the world's y axis from the bone, however bone and character turn.
  if (data.FixPosition) {
    position = bone.Position() + (data.NotUseRootRotationForPosition
                                      ? data.Position
                                      : TransformVector(parentTransform->LocalToWorld(), data.Position));
  }
  Quat frame = bone.Rotation();
  // An identity frame leaves the effect's own rotation in the world's axes.
  if (data.FixRotation) frame = data.NotUseRootRotationForRotation ? Quat() : parentTransform->Rotation();
  effect.EffectObject->SetPose(position, frame * FromEuler(data.Rotation));
  // A scale of 2 on a bone with world scale 1.5 gives 3, or stays 2 with FixScale. UseEffectScale
  // leaves the object's scale untouched.
  if (!data.UseEffectScale)
    effect.EffectObject->SetLocalScale(data.FixScale ? data.Scale : data.Scale * bone.WorldScale());
}

}  // namespace Qel
