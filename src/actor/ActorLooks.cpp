// Actor: its renderers, its colour flash and its shadow.

#include "actor/Actor.h"
#include "actor/ActorLOD.h"
#include "actor/IActorOwner.h"
#include "actor/events/MotionEffect.h"
#include "assets/ResourceManager.h"
#include "engine/animation/Animator.h"
#include "engine/render/SkinnedMeshRenderer.h"

namespace Qel {
namespace {

constexpr PropertyId ColorId = "_Color";
constexpr std::string_view PathShadowEffect = "Actors/Common/shadow_effect";
constexpr std::string_view PathShadowProjector = "Actors/Common/decal_shadow";

// Goes down the tree depth first. An inactive or excluded child is left out with everything below
// it. The starting object itself isn't tested, so its own renderers are taken in any case.
void CollectRenderers(const SceneObject& from, std::span<const Ref<SceneObject>> excluded,
                      std::vector<Ref<Renderer>>& found) {
  std::ranges::copy(from.GetAll<Renderer>(), std::back_inserter(found));
  for (SceneObject& child : from.Children()) {
    const bool isExcluded = std::ranges::find(excluded, Ref(&child)) != excluded.end();
    if (child.IsActiveSelf() && !isExcluded) CollectRenderers(child, excluded, found);
  }
}

void SetAllEnabled(std::span<const Ref<Renderer>> renderers, bool enable) {
  for (const Ref<Renderer>& renderer : renderers) {
    if (renderer) renderer->SetEnabled(enable);
  }
}

}  // namespace

// Searches on first use and after TearDownModel has emptied the list. An empty result isn't
// remembered, so an actor without renderers is searched again on each call.
const std::vector<Ref<Renderer>>& Actor::Renderers() {
  if (renderers.empty()) CacheRenderers();
  return renderers;
}

void Actor::CacheRenderers() {
  renderers.clear();
  CollectRenderers(*object, rendererCacheExclude, renderers);
}

void Actor::AddRendererCacheExclude(Ref<SceneObject> excluded) {
  // Removing the same object first keeps each entry single, and clears entries whose object is
  // gone. A list that is already cached doesn't change until the next CacheRenderers.
  std::erase_if(rendererCacheExclude, [&](const Ref<SceneObject>& each) { return !each || each == excluded; });
  if (excluded) rendererCacheExclude.push_back(excluded);
}

void Actor::AddRendererCacheExclude(std::span<const Ref<SceneObject>> excluded) {
  for (const Ref<SceneObject>& each : excluded) AddRendererCacheExclude(each);
}

void Actor::RemoveRendererCacheExclude(Ref<SceneObject> excluded) { std::erase(rendererCacheExclude, excluded); }

void Actor::RemoveRendererCacheExclude(std::span<const Ref<SceneObject>> excluded) {
  for (const Ref<SceneObject>& each : excluded) RemoveRendererCacheExclude(each);
}

void Actor::SetRendererEnable(bool enable, bool includeWeapon) {
  SetAllEnabled(Renderers(), enable);
  if (enable) RenewOutline();
  if (!includeWeapon) return;
  SetAllEnabled(weaponRenderers, enable);
  // Remembered for MountWeapons, which gives the weapons of a later combine the same state.
  isWeaponRendererEnabled = enable;
}

void Actor::SetHidden(bool isHidden) {
  // Hiding may be asked for before Setup has found the animator.
  if (!animator) animator = object->GetInChildren<Animator>(Inactive::Include);
  SetRendererEnable(!isHidden, /*includeWeapon=*/true);
  ChangeAnimatorCullingMode(isHidden);
  if (const Ref<MotionEffect> effects = object->GetInChildren<MotionEffect>()) effects->SetEnabled(!isHidden);
}

void Actor::OnChangeViewer() {
  // Before the combine is done there is no model to set up. ActorPlayer::OnCombineComplete takes
  // the same two steps when it is.
  if (!isPartsCombined) return;
  InitIK();
  InitOutline();
  // Comes last, because the viewer decides whether this is the player in the cockpit, who keeps IK
  // and swinging hair at any distance.
  if (const Ref<ActorLOD> lod = object->Get<ActorLOD>()) lod->Apply();
}

void Actor::SetColor(const Color& color, float changeColorTime) {
  changeColorTimeLeft = changeColorTime;
  if (isPartsCombined) Tint(color);
}

// No colour means that the override is removed, so the material's own colour shows again.
void Actor::RestoreColor() { Tint(std::nullopt); }

// Through the renderers' own properties, since all characters of a gang share their materials.
void Actor::Tint(const std::optional<Color>& color) {
  const auto tint = [&color](const Ref<Renderer>& renderer) {
    if (!renderer) return;
    color ? renderer->properties.Set(ColorId, *color) : renderer->properties.Remove(ColorId);
  };
  tint(MergedSkinnedMeshRenderer);
  tint(lodSkinnedMeshRenderer);
  std::ranges::for_each(weaponRenderers, tint);
}

// Replaces the shadow. If the resources aren't ready or the template is missing, the actor has
// none, and the other shadow methods test for that.
void Actor::SetShadowType(ShadowType type) {
  Destroy(std::exchange(shadowObject, nullptr));
  const Ref<ResourceManager> resources = ResourceManager::I();
  if (type != ShadowType::None && resources && resources->IsReady()) {
    const bool isEffect = type == ShadowType::Effect;
    if (const auto shadow = resources->GetAsset<Template>(isEffect ? PathShadowEffect : PathShadowProjector)) {
      shadowObject = Instantiate(shadow, object);
      // UpdateShadow lays an effect on the ground. A flag that was set before stays set for a
      // projector too.
      isShadowAttachGroundPosition |= isEffect;
      // Keeps the shadow out of Renderers(), so that it is neither outlined nor switched along
      // with the body.
      AddRendererCacheExclude(shadowObject);
    }
  }
  SetShadowAttachType(ShadowAttachType::Foot);
  // An actor without a model casts no shadow yet. CombinePartsInternal and SetupReadyMadeModel
  // turn it on.
  if (!isPartsCombineStarted) SetShadowEnable(false);
}

void Actor::SetShadowAttachType(ShadowAttachType type) {
  if (type == ShadowAttachType::Foot) shadowPositionTarget = object;
  // The bone is null until the bones are registered, and UpdateShadow then leaves the shadow where
  // it is.
  if (type == ShadowAttachType::Hip) shadowPositionTarget = GetBoneByName(HipBoneName);
}

void Actor::SetShadowEnable(bool enable) {
  if (shadowObject) shadowObject->SetActive(enable);
}

void Actor::SetShadowForMvpCutscene() {
  const Ref<SceneObject> hips = GetBoneByName(HipBoneName);
  if (!shadowObject || !referenceBone || !hips) return;
  // The shadow is first put at the reference bone and then hung on the hips in its world pose, so
  // it keeps that offset as the hips move. Without a target, UpdateShadow no longer pulls it back.
  shadowObject->SetPosition(referenceBone->Position());
  shadowObject->SetParent(hips, Keep::WorldPose);
  shadowPositionTarget = nullptr;
}

void Actor::UpdateShadow() {
  if (!shadowObject || !shadowPositionTarget || !isShadowAttachGroundPosition || !player) return;
  const Vec3 above = shadowPositionTarget->Position();
  // With the target at (2, 3, 5) and the ground at 0.5, the shadow lies at (2, 0.5, 5), so it
  // stays on the ground during a jump.
  shadowObject->SetPosition({above.x, player->GetActorMotion().groundPosition.y, above.z});
}

}  // namespace Qel
