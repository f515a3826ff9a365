// Actor: the three ways to a usable model. A ready-made one is only searched, a server's body only registers its bones
// and hit boxes, and any other is combined from its parts.

#include "actor/Actor.h"
#include "actor/ActorModel.h"
#include "actor/BoneScale.h"
#include "actor/IActorOwner.h"
#include "actor/events/TimelineEventDetector.h"
#include "actor/events/TimelineEventHandler.h"
#include "assets/ResourceManager.h"
#include "character/ActorPartsLinkKari.h"
#include "character/combine/AnimatorSnapshot.h"
#include "character/combine/CharacterCustomizationUtility.h"
#include "character/combine/MeshSimplificationUtility.h"
#include "core/helpers/SceneHelpers.h"
#include "engine/base/Log.h"
#include "engine/physics/Colliders.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Gate.h"
#include "online/masterdata/CharacterMaster.h"
#include "render/fx/Fx.h"
#include "render/scene/SceneOptimizationRuntime.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/QualityLevelSettings.h"

namespace Qel {
namespace {

using Kind = Game::PartsKind;
using Assets = std::vector<AssetRef<Template>>;

// Lets one combine run at a time.
struct CombineQueue : Service<CombineQueue> {
  Gate gate;
};

// A scene without streaming counts as loaded, so the combine doesn't wait for it.
bool IsStageLoading() {
  const Ref<SceneOptimizationRuntime> streaming = SceneOptimizationRuntime::Current();
  return streaming && streaming->IsDirty();
}

// Who wears a part that is gone from the tables gets the gang's first one of that kind, and no accessory.
void ReplaceMissingParts(Game::Character& look) {
  // The default look supplies the ids where the tables offer nothing. The empty character stands
  // in for an unknown gang, so that both cases take the same path through the loop.
  const Game::Character plain;
  const CharacterMaster::Character none;
  const CharacterMaster::Character* gang = CharacterMaster::I()->GetCharacter(look.characterId);
  // Gives each kind an entry, so the loop here and the at() calls in ChoosePartPaths stay in
  // range.
  look.partsIds.resize(Game::PartsKindCount);
  look.colorIds.resize(Game::PartsKindCount);
  for (size_t kind = 0; kind < Game::PartsKindCount; ++kind) {
    const CharacterMaster::Part& offered = (gang ? *gang : none).parts[kind];
    // Both ids must match one row. A known part in an unknown colour is therefore replaced as
    // well, and takes the part and the colour of the first row.
    if (offered.GetData(look.partsIds[kind], look.colorIds[kind])) continue;
    // Null for an accessory, and for a kind of which the gang has no part. The ids then come from
    // the default look.
    const auto* first = static_cast<Kind>(kind) == Kind::Accessory ? nullptr : offered.GetDataByIndexOrFirst(0);
    look.partsIds[kind] = first ? first->variationId : plain.partsIds[kind];
    look.colorIds[kind] = first ? first->colorId : plain.colorIds[kind];
  }
}

// Loads one template at a time. A missing one leaves an empty slot. They stay in the cache for the next actor.
Task<Assets> LoadTemplates(std::vector<std::string> paths) {
  // The paths are taken by value, because the caller's list may be gone while this task waits.
  Assets assets;
  for (const std::string& path : paths) {
    AssetRef<Template> asset = co_await ResourceManager::I()->GetOrLoadAsset<Template>(path, "prefab");
    // Added even if empty, so that asset i belongs to path i. MountWeapons relies on this to pair
    // assets with weaponInfos.
    assets.push_back(std::move(asset));
  }
  co_return assets;
}

std::vector<Ref<SceneObject>> ModelsOf(const Assets& assets) {
  std::vector<Ref<SceneObject>> models;
  std::ranges::transform(assets, std::back_inserter(models), &ActorPartsLinkKari::ModelOf);
  return models;
}

// If the decimation fails, the character keeps its full mesh.
Task<> Decimate(std::shared_ptr<CharacterCombineContext> context, Actor::CustomInfo parts, float quality) {
  // The renderer can be destroyed while the task waits, which is why it is tested again at the
  // end. The context is held by value and stays alive.
  const Ref<SkinnedMeshRenderer> renderer = context->targetRenderer;
  // Actors with the same parts and the same quality get the same key, and so share one decimated
  // mesh.
  const std::string key =
      fmt::format("{} {} {}", fmt::join(parts.unionPartPaths, " "), fmt::join(parts.concatPartPaths, " "), quality);
  AssetRef<Mesh> target = ResourceManager::I()->FindCombinedMesh(key);
  // Nothing is drawn during the work. The full mesh stays in the context, and the last line shows
  // either that or the decimated one.
  renderer->mesh = nullptr;
  try {
    // Another actor's mesh fits only if both skeletons number their bones alike.
    if (!target || target->BindPoses() != context->combinedMesh->BindPoses()) {
      // A fresh mesh is filled and put under the key only after the decimation has succeeded, so a
      // failure leaves no half-made mesh for other actors.
      target = MakeAsset<Mesh>();
      co_await MeshSimplificationUtility::SimplifyAsync(context->combinedMesh, quality, target,
                                                        /*specialLastSubMesh=*/true);
      ResourceManager::I()->KeepCombinedMesh(key, target);
    }
    context->combinedMesh = target;
  } catch (const std::exception& error) {
    Log::Warning("A character keeps its full mesh: {}", error.what());
  }
  if (renderer) renderer->mesh = context->combinedMesh;
}

}  // namespace

Actor::CombineQuality Actor::CombineQuality::Remote() {
  const Ref<AccountManager> account = AccountManager::I();
  // Without an account the mesh keeps its full quality of 1. The blend weights are limited to 2
  // either way.
  return {account ? account->config.quality.CurrentSetting().player.nonLocalCharacterMeshQuality : 1, 2};
}

// A ready-made model is set up the same way in every role, even on a server. In the last case,
// without immediateCombineParts, nothing is built until someone calls CombineParts.
void Actor::Setup(bool immediateCombineParts) {
  if (!player) player = object->GetInParents<IActorOwner>(Inactive::Include);
  if (!animator) animator = object->GetInChildren<Animator>(Inactive::Include);
  const ActorType role = player ? player->ActorRole() : ActorType::None;
  // Must happen before any part path is chosen, since the paths are made from these ids.
  if (character.modelType == Game::CharacterModelType::Combined) ReplaceMissingParts(character);
  if (character.modelType == Game::CharacterModelType::Unique) {
    SetupReadyMadeModel();
  } else if (role == ActorType::Server) {
    // This task ends with the actor and so needs no tests of its own after its wait. CombineParts
    // isn't tied in this way and checks for itself whether the actor still exists.
    SetupForServer().EndWith(this).Ignore();
  } else if (immediateCombineParts) {
    CombineParts(role == ActorType::Client ? CombineQuality::Remote() : CombineQuality::Full()).Ignore();
  }
}

void Actor::SetupReadyMadeModel() {
  try {
    MergedSkinnedMeshRenderer = object->GetInChildren<SkinnedMeshRenderer>(Inactive::Include);
    referenceBone = object->FindDeepChild(ReferenceBoneName);
    bones.Clear();
    // Only the tree below the reference bone is registered, not the whole object as for a combined
    // model.
    if (referenceBone) bones.RegisterTree(*referenceBone);
    FindHitColliders();
    RegisterEventBones();
    SetShadowEnable(true);
    FinishSetup();
  } catch (const std::exception&) {
    ReportFailure(std::current_exception());
  }
}

Task<> Actor::SetupForServer() {
  co_await NextFrame();  // the creator adds the event handler after Setup
  try {
    RegisterModelBones();
    // There are no weapon models here, but WeaponMount creates a missing mount node, so that the
    // bone table has the weapon mounts on a server too. It looks bones up by name and therefore
    // needs RegisterModelBones first.
    for (const WeaponInfo& info : weaponInfos) bones.Register(*WeaponMount(info));
    RegisterEventBones();
    FindHitColliders();
    TellDelayedComponents();
    FinishSetup();
  } catch (const std::exception&) {
    ReportFailure(std::current_exception());
  }
}

Task<> Actor::CombineParts(CombineQuality quality, bool forceCombine) {
  // A failed combine leaves isPartsCombineStarted set, so a later call tries again only with
  // forceCombine or after DestroyCombinedMesh has reset the flags.
  if (!forceCombine && (isPartsCombined || isPartsCombineStarted)) co_return;
  isPartsCombineStarted = true;
  // Becomes null when the actor is destroyed, which the plain this pointer can't show. It has to
  // be tested after each wait here.
  const Ref<Actor> self = this;
  const Game::Fx* loadingFx = player ? player->LoadingFx() : nullptr;
  // Effects that still play after a failed combine are used again instead of being started twice.
  if (loadingFx && model->loadingEffects.empty()) model->loadingEffects = loadingFx->Play(this, /*selfManageFx=*/false);
  // Otherwise the effects would be hidden and outlined together with the body.
  AddRendererCacheExclude(model->loadingEffects);

  // The pass is a local variable, so the next combine gets its turn on each way out of this task,
  // early returns included.
  const Gate::Pass pass = co_await CombineQueue::I()->gate.Enter();
  while (self && IsStageLoading()) co_await NextFrame();
  if (!self) co_return;
  try {
    co_await CombinePartsInternal(quality);
    Game::Fx::Stop(model->loadingEffects, /*moveSceneRoot=*/false);
  } catch (const std::exception&) {
    // Nobody is told about the failure of an actor that is gone.
    if (self) ReportFailure(std::current_exception());
  }
  // This task keeps a destroyed actor's memory alive. Release what the combine has stored since the destruction.
  if (!self) *model = {};
}

Task<> Actor::CombinePartsInternal(CombineQuality quality) {
  // Written as a negation so that NaN is caught as well as 0 and negative values; all of them mean
  // the full mesh. A quality of 0.5 decimates, 1 does not.
  if (!(quality.meshQuality > 0)) quality.meshQuality = 1;
  const bool isDecimated = quality.meshQuality < 1;
  TearDownModel();
  ChoosePartPaths();
  SetShadowEnable(true);

  const Assets bodyParts = co_await LoadTemplates(customInfo.unionPartPaths);
  const Assets weaponParts = co_await LoadTemplates(customInfo.concatPartPaths);
  MergedSkinnedMeshRenderer->quality = quality.blendWeightCount == 2 ? SkinQuality::TwoBones : SkinQuality::Auto;
  // A mesh that is to be decimated is combined without blend shapes. ShowCombinedMesh tests for
  // them and then leaves the face switched off.
  const std::shared_ptr<CharacterCombineContext> context = co_await CharacterCustomizationUtility::CombineAsync({
      .bodyPrefabs = ModelsOf(bodyParts),
      .weaponPrefabs = ModelsOf(weaponParts),
      .skinWeightCount = quality.blendWeightCount,
      .combineBlendShapes = !isDecimated,
      .rootBone = object->FindChild(ReferenceBoneName),
      .targetRenderer = MergedSkinnedMeshRenderer,
  });
  // Has to finish before ShowCombinedMesh, which needs a mesh on the renderer and measures its
  // bounds.
  if (isDecimated) co_await Decimate(context, customInfo, quality.meshQuality);

  // The bone table was emptied by TearDownModel. ShowCombinedMesh and WeaponMount look bones up by
  // name, so it must be filled before them.
  RegisterModelBones();
  ShowCombinedMesh(isDecimated);
  // A step of zero time doesn't advance the animation. The skeleton has just been rebuilt, so the
  // animator is then bound to its nodes again.
  if (animator && animator->object->IsActive()) animator->Update(0);
  if (animator) AnimatorUtility::Rebind(*animator);
  co_await MountWeapons();
  // Stored after the last wait, so that DestroyCombinedMesh can't release a model that is still being built.
  model->combineResult = context;
  // Searches the mounted weapons for controllers, so it must follow MountWeapons.
  AddWeaponHandlers();
  isPartsCombined = true;
  RegisterEventBones();
  FindHitColliders();
  TellDelayedComponents();
  if (player && player->IsSoloInBattle()) DisableOutline();
  // Whoever asked for Renderers() during the waits has filled the cache before the weapons were
  // mounted. It is built anew before FinishSetup, which sets up the outline from it.
  CacheRenderers();
  if (const Ref<BoneScale> boneScale = object->Get<BoneScale>()) boneScale->Initialize();
  FinishSetup();
}

void Actor::TearDownModel() {
  // Destroyed at once, so that the searches through the children later in this combine don't find
  // the old weapons. The list is emptied before the first one goes.
  for (const Ref<SceneObject>& weapon : std::exchange(weaponObjects, {})) DestroyNow(weapon);
  weaponRenderers.clear();
  model->weaponAssets.clear();
  renderers.clear();
  bones.Clear();
  referenceBone = nullptr;
  // Both have registered bones of the old model. RegisterEventBones gives them the new ones.
  if (const auto detector = object->Get<TimelineEventDetector>()) detector->UnregisterBones();
  if (const auto handler = object->Get<TimelineEventHandler>()) handler->UnregisterBones();
}

// Splits the look into body parts that are merged into one skin and weapons that are added to it.
// A kind is left out if another worn part disables it, if its holster is off, or if no accessory
// is worn. A top that disables the bottom, for example, leaves head, eye, top, face and accessory.
void Actor::ChoosePartPaths() {
  const CharacterMaster::Character* gang = CharacterMaster::I()->GetCharacter(character.characterId);
  std::vector<Kind> disabled;
  // For an unknown gang the loop doesn't run, and no part disables another.
  for (size_t kind = 0; gang && kind < Game::PartsKindCount; ++kind) {
    const auto* data = gang->parts[kind].GetData(character.partsIds.at(kind), character.colorIds.at(kind));
    if (data) std::ranges::copy(data->disableParts, std::back_inserter(disabled));
  }
  // Entry 0 stands for weapon A and entry 1 for weapon B. A missing entry leaves its weapon in,
  // and further entries have no effect.
  for (size_t i = 0; i < std::min<size_t>(weaponHolsterInfos.size(), 2); ++i) {
    if (!weaponHolsterInfos[i].enable) disabled.push_back(i == 0 ? Kind::WeaponA : Kind::WeaponB);
  }
  if (character.partsIds.at(static_cast<size_t>(Kind::Accessory)) <= 0) disabled.push_back(Kind::Accessory);

  const auto pathsOf = [&](std::initializer_list<Kind> kinds) {
    std::vector<std::string> paths;
    // The order of the paths follows the list of kinds. It also goes into the key in Decimate, so
    // the same look must list its parts in the same order.
    for (const Kind kind : kinds) {
      if (std::ranges::find(disabled, kind) == disabled.end()) paths.push_back(character.GetCurrentPartPath(kind));
    }
    return paths;
  };
  customInfo = {pathsOf({Kind::Head, Kind::Eye, Kind::Top, Kind::Bottom, Kind::Face, Kind::Accessory}),
                pathsOf({Kind::WeaponA, Kind::WeaponB})};
}

void Actor::ShowCombinedMesh(bool isDecimated) {
  SkinnedMeshRenderer& renderer = *MergedSkinnedMeshRenderer;
  Mesh& mesh = *renderer.mesh;
  mesh.name = fmt::format("Combined Mesh ({}{})", renderer.object->name, isDecimated ? ", S" : "");
  if (outlineMaterial) renderer.materials.push_back(outlineMaterial);
  // The box of the rest pose doesn't hold a roll. A template's own box has room for every pose about the hips.
  if (renderer.localBounds) renderer.rootBone = GetBoneByName(HipBoneName);

  Vec3 extents = mesh.LocalBounds().extents;
  // Both horizontal extents take the larger value, so the box doesn't depend on which way the
  // actor faces: (0.4, 0.9, 0.6) becomes (0.6, 0.9, 0.6). Its centre then lies 0.9 above the
  // actor's position, so the box stands on it.
  extents.x = extents.z = std::max(extents.x, extents.z);
  RotationInvariantBounds = {object->Position() + Axis::Up * extents.y, extents};
  // Only a battle client animates the face from here. Elsewhere CheckBlendshapeCount can set the
  // flag afterwards.
  canUpdateBlendShape = player && player->HasBattleClient() && !mesh.BlendShapes().empty();
}

Task<> Actor::MountWeapons() {
  std::vector<std::string> paths;
  for (const WeaponInfo& info : weaponInfos) {
    const Kind kind = info.kind == WeaponInfo::Kind::A ? Kind::WeaponA : Kind::WeaponB;
    // The part's path is put into the format: "{}_x" and "p" give "p_x". A malformed format
    // throws, and CombineParts reports that as a failed combine.
    paths.push_back(fmt::format(fmt::runtime(info.pathFormat), character.GetCurrentPartPath(kind)));
  }
  model->weaponAssets = co_await LoadTemplates(std::move(paths));

  for (size_t i = 0; i < weaponInfos.size(); ++i) {
    const Ref<SceneObject> original = ActorPartsLinkKari::ModelOf(model->weaponAssets[i]);
    // A weapon whose template is missing is skipped, and the others are still mounted.
    if (!original) continue;
    const Ref<SceneObject> mount = WeaponMount(weaponInfos[i]);
    const Ref<SceneObject> weapon = Instantiate(*original, mount);
    // Keeps the template's name for the copy, since bones are looked up by name.
    weapon->name = original->name;
    SetLayerRecursively(*weapon, object->Layer());
    // Only the model is replaced by the next combine: clips and templates rely on its mount node.
    weaponObjects.push_back(weapon);
    // With an identifier the mount node is what others look for. Without one the mount is the bone
    // itself, which is already registered, so the weapon is registered instead.
    bones.Register(weaponInfos[i].identifier.empty() ? *weapon : *mount);
    for (const Ref<Renderer>& renderer : weapon->GetAllInChildren<Renderer>(Inactive::Include)) {
      // A weapon that is mounted while the actor is hidden stays hidden too.
      renderer->SetEnabled(isWeaponRendererEnabled);
      weaponRenderers.push_back(renderer);
    }
  }
}

// Falls back to the actor's own object if the bone is unknown. A node that an earlier combine has
// created is found again by its identifier, so repeated combines don't pile up nodes.
Ref<SceneObject> Actor::WeaponMount(const WeaponInfo& info) {
  Ref<SceneObject> parent = GetBoneByName(info.bone);
  if (!parent) parent = object;
  if (info.identifier.empty()) return parent;
  const Ref<SceneObject> mount = parent->FindDeepChild(info.identifier);
  return mount ? mount : SceneObject::Create(info.identifier, parent);
}

void Actor::AddWeaponHandlers() {
  const Ref<TimelineEventDetector> detector = object->Get<TimelineEventDetector>();
  if (!detector || !weaponHandlerType) return;
  // The detector's earlier controllers may belong to weapons that TearDownModel has destroyed.
  detector->ResetWeaponControllers();
  for (const auto& controller : object->GetAllInChildren<TimelineEventWeaponController>(Inactive::Include)) {
    Ref<TimelineEventHandler> handler = controller->object->Get<TimelineEventHandler>();
    // Each controller needs a handler on the same object. One that the template already brings is
    // kept.
    if (!handler) handler = Ref(&controller->object->Add(*weaponHandlerType)).As<TimelineEventHandler>();
    controller->RegisterBones(/*forceRegister=*/true);
    handler->RegisterBones(/*forceRegister=*/false);
    detector->AddWeaponController(controller);
  }
}

void Actor::RegisterModelBones() {
  bones.RegisterTree(*object);
  referenceBone = GetBoneByName(ReferenceBoneName);
}

void Actor::RegisterEventBones() {
  if (const auto detector = object->Get<TimelineEventDetector>()) detector->RegisterBones(/*forceRegister=*/true);
  if (const auto handler = object->Get<TimelineEventHandler>()) handler->RegisterBones(/*forceRegister=*/true);
}

void Actor::FindHitColliders() {
  hitColliders = object->GetAllInChildren<Collider>(Inactive::Include);
  const auto firstNamed = [this](std::string_view part) {
    // Matches a part of the name and respects case: "HeadHit" is found, "head" is not. If several
    // match, the first in search order wins.
    const auto found = std::ranges::find_if(
        hitColliders, [part](const Ref<Collider>& each) { return each->object->name.find(part) != std::string::npos; });
    return found == hitColliders.end() ? nullptr : *found;
  };
  headHitCollider = firstNamed("Head");
  headHitColliderTransform = headHitCollider ? headHitCollider->object : nullptr;
  if (bodyHitCollider) return;  // it may be crouched by now
  // Null if the match isn't a capsule. The next call then searches again, while a capsule once
  // found is kept along with its original height.
  bodyHitCollider = firstNamed(ReferenceBoneName).As<CapsuleCollider>();
  if (bodyHitCollider) bodyHitColliderHeightOrg = bodyHitCollider->Height();
  ChangeBodyHitCollider(!wasCrouching);
}

void Actor::TellDelayedComponents() {
  // Without a player there is no role to pass on, so in that case these components are never told.
  if (!player) return;
  for (const auto& component : object->GetAllInChildren<IDelayedActorComponent>(Inactive::Include)) {
    // The list is made before the calls, and a component may remove itself or another during them,
    // as ActorLOD does on a server.
    if (component) component->OnDelayedSetupComplete(player->ActorRole());
  }
}

void Actor::FinishSetup() {
  // Set before the calls below, because UpdateLookAtIK and SetLipSynch do nothing while
  // isPartsCombined is false. The listeners come last and find a complete model. If one of them
  // throws, the caller reports it as a failed setup.
  isPartsCombineStarted = isPartsCombined = true;
  OnCombineComplete();
  onCombinePartsComplete();
}

void Actor::ReportFailure(std::exception_ptr error) {
  isPartsCombineFailed = true;
  // Logged only if nobody listens; otherwise the listeners deal with the error. Call this from
  // within a catch block, as all callers here do.
  if (onCombinePartsFailure.ListenerCount() == 0) Log::Failure(Describe());
  onCombinePartsFailure(error);
}

void Actor::DestroyCombinedMesh() {
  // The face stops first, because its blend shapes go with the mesh.
  canUpdateBlendShape = false;
  // Empty for a ready-made model and during a first combine. The flags then stay as they are, and
  // a running combine isn't started a second time.
  if (!model->combineResult) return;
  // The member is emptied before the release, so a second call finds nothing to dispose of. With
  // the flags reset, CombineParts can then build the model again without being forced.
  std::exchange(model->combineResult, nullptr)->Dispose();
  isPartsCombineStarted = isPartsCombined = false;
}

}  // namespace Qel
