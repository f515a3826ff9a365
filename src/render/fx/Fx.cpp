/*
 * Turns effect settings into live effects on an actor, a parent or a point in the world, and ends
 * them again. The actor overloads look up bones by name, choose a substitute if there are none,
 * and pass each bone to FxBone, which creates the effect and plays the sound. Two derived records
 * change that choice: one has its own substitute, the other lets the actor's records supply the
 * bones and a path variant. Stopping either destroys the effect or leaves its end to its handlers.
 */
#include "render/fx/Fx.h"

#include <algorithm>
#include <utility>

#include "engine/fields/Fields.h"
#include "engine/scene/SceneObject.h"
#include "render/effects/EffectManager.h"
#include "render/fx/IFxActor.h"
#include "render/fx/IInOutHandler.h"

namespace Qel::Game {
namespace {

constexpr std::string_view OnlyForLocalPlayer = "ManualPlayerOnly";
constexpr std::string_view OnlyForOthers = "OtherThanManualPlayer";

}  // namespace

void Fx::Fields(FieldVisitor& f) {
  FxBone::Fields(f);
  f("fxPath", fxPath);
  f("sePath", sePath);
}

Effects Fx::Play(IFxActor* actor, bool selfManageFx) const {
  Effects effects;
  if (actor) PlayOnBones(*actor, *this, fxPath, selfManageFx, effects);
  return effects;
}

Ref<SceneObject> Fx::Play(SceneObject& parent, const FxOptions& options, const Vec3& addPositionOffset) const {
  return FxBone::Play(fxPath, sePath, parent, addPositionOffset, options);
}

Ref<SceneObject> Fx::Play(const Vec3& position, const Quat& rotation, const FxOptions& options,
                          std::string_view fxAdditionalName) const {
  // The order has no parent, so the bone name and the attachment settings play no part here.
  const EffectOrder order{.path = EffectManager::VariantOf(fxPath, fxAdditionalName),
                          .position = position + rotation * positionOffset,
                          .rotation = rotation,
                          .scale = scale * options.effectScaleRate,
                          .selfManage = options.selfManageFx};
  return Spawn(order, sePath, options.player);
}

Ref<SceneObject> Fx::Play(const Vec3& position, const FxOptions& options, std::string_view fxAdditionalName) const {
  return Play(position, FromEuler(rotationOffset), options, fxAdditionalName);
}

FxOptions Fx::OptionsFor(const IFxActor& actor, bool selfManageFx) const {
  return {useActorEffectScale ? actor.EffectScale() : 1, actor.FxPlayer(), selfManageFx};
}

void Fx::PlayOnBones(IFxActor& actor, const FxBone& seat, const std::string& path, bool selfManageFx,
                     Effects& effects) const {
  RecycledVector<Ref<SceneObject>> bones = actor.GetBonesByName(seat.boneName);
  Vec3 lift;
  bool waitsForBone = false;
  // An empty name falls back to the root, as does a record whose own bone is ActorFootReference.
  // Other names wait at the dummy hip. The lift joins positionOffset in FxBone::Play and is scaled
  // and turned with it: a height of 1.8 gives 0.9 before scaling.
  if (bones.empty()) {
    // This record's own attachment and bone name decide what a missing bone means, not the seat's.
    if (seat.boneName.empty() && isAttach) lift = Axis::Up * (actor.GetCharacterHeight() / 2);
    waitsForBone = !seat.boneName.empty() && boneName != ActorFootReference;
    bones.push_back(waitsForBone ? actor.GetDummyHipBone() : &actor.Root());
  }
  for (const Ref<SceneObject>& bone : bones) {
    // The dummy hip may be empty. Then neither effect nor sound is played.
    if (!bone) continue;
    const Ref<SceneObject> effect = seat.Play(path, sePath, *bone, lift, OptionsFor(actor, selfManageFx));
    if (!effect) continue;
    effects.push_back(effect);
    // The actor gets the name of the bone that was wanted, so that it can move the effect there
    // later.
    if (waitsForBone) actor.AddFxToBone(*effect, seat.boneName, attachType);
  }
}

void Fx::Stop(Ref<SceneObject>& effect, bool moveSceneRoot) {
  // The caller's reference is emptied first, so a second Stop with it does nothing.
  const Ref<SceneObject> stopped = std::exchange(effect, nullptr);
  if (!stopped) return;
  // Only a handler on the effect's own object counts here. Without one the effect is destroyed at
  // once.
  if (!stopped->Get<IInOutHandler>()) return Destroy(stopped);

  if (moveSceneRoot) stopped->SetParent(nullptr);
  // The handlers are collected before any is called, because PlayOut may detach or destroy objects
  // and so change the tree during the walk. For the same reason each reference is tested again
  // before its call.
  RecycledVector<Ref<IInOutHandler>> handlers;
  stopped->ForEachInChildren<IInOutHandler>(Inactive::Include,
                                            [&handlers](IInOutHandler& handler) { handlers.emplace_back(&handler); });
  for (const Ref<IInOutHandler>& handler : handlers) {
    if (handler) handler->PlayOut(/*reset=*/true, 0);
  }
}

void Fx::Stop(Effects& effects, bool moveSceneRoot) {
  // The list is emptied before the first effect is stopped, and the loop runs over the old
  // contents.
  for (Ref<SceneObject>& effect : std::exchange(effects, {})) Stop(effect, moveSceneRoot);
}

void Fx::ApplyPlayerTag(Ref<SceneObject> effect, const IFxPlayer* player) {
  if (!effect || !player) return;
  // The tag to hide is the opposite one: for the local player, parts marked OtherThanManualPlayer
  // go.
  const std::string_view hidden = player->IsCockpitTargetPlayerLocal() ? OnlyForOthers : OnlyForLocalPlayer;
  if (effect->tag == hidden) effect->SetActive(false);
  for (SceneObject& part : effect->Children()) {
    if (part.tag == hidden) part.SetActive(false);
  }
}

void FxExt::Fields(FieldVisitor& f) {
  Fx::Fields(f);
  f("playIfBoneNull", playIfBoneNull);
  f("posIfBoneNull", posIfBoneNull);
}

Effects FxExt::Play(IFxActor* actor, bool selfManageFx) const {
  if (!actor) return {};
  const FxOptions options = OptionsFor(*actor, selfManageFx);
  const RecycledVector<Ref<SceneObject>> bones = actor->GetBonesByName(boneName);

  Effects effects;
  for (const Ref<SceneObject>& bone : bones) effects.push_back(Play(*bone, options));
  if (bones.empty()) {
    SceneObject& root = actor->Root();
    // posIfBoneNull is added along the world's axes and does not turn with the root. The overload
    // called here then adds positionOffset, turned by rotationOffset.
    effects.push_back(playIfBoneNull ? Play(root.Position() + posIfBoneNull, options) : Play(root, options));
  }
  std::erase_if(effects, [](const Ref<SceneObject>& effect) { return !effect; });
  return effects;
}

void MaterialFx::Fields(FieldVisitor& f) {
  Fx::Fields(f);
  f("material", material);
}

void ActorFx::Fields(FieldVisitor& f) {
  Fx::Fields(f);
  f("uniqueEffectKey", uniqueEffectKey);
  f("options", options);
}

Effects ActorFx::Play(IFxActor* actor, bool selfManageFx) const {
  if (!actor || uniqueEffectKey.empty()) return Fx::Play(actor, selfManageFx);
  Effects effects;
  bool isKnown = false;
  // Several records may share the key, and each adds its effects. A matching record without bones
  // still counts as known, so nothing is played then; only an unknown key falls back to the plain
  // Fx.
  for (const UniqueEffectInfo& info : actor->UniqueEffectInfos()) {
    if (info.key != uniqueEffectKey) continue;
    isKnown = true;
    const std::string path = PathFor(info);
    for (const FxBone& seat : info.fxBones) PlayOnBones(*actor, seat, path, selfManageFx, effects);
  }
  return isKnown ? effects : Fx::Play(actor, selfManageFx);
}

std::string ActorFx::PathFor(const UniqueEffectInfo& info) const {
  std::string path = fxPath;
  for (const std::string& option : options) {
    // With path "fx/hit", options "_A" and "_B", and an actor that has only "_B", the result is
    // "fx/hit_B".
    if (std::ranges::count(info.availableOptions, option) > 0) path += option;
  }
  return path;
}

}  // namespace Qel::Game
