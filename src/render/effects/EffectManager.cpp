#include "render/effects/EffectManager.h"

#include <algorithm>

#include "assets/ResourceManager.h"
#include "engine/base/Log.h"
#include "engine/rig/FollowTransform.h"
#include "engine/scene/Template.h"
#include "render/effects/DestroyTimer.h"
#include "render/effects/InOutEffect.h"
#include "render/fx/Fx.h"
#include "render/fx/IInOutHandler.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

const Registered<EffectManager> registered;

bool IsBlindServer() { return GameManager::IsServer() && !(GameManager::I() && GameManager::I()->isDebugServer); }

// Only the root takes the effect's scale as its initial one: its parts have that from the hierarchy already.
void PlayAllIn(const SceneObject& effect, const Vec3& scale) {
  if (const Ref<InOutEffect> root = effect.Get<InOutEffect>()) root->SetInitialScale(scale);
  for (const Ref<IInOutHandler>& handler : effect.GetAllInChildren<IInOutHandler>(Inactive::Include)) {
    handler->PlayIn(true);
  }
}

}  // namespace

void PlaceUnder(EffectOrder& order, Ref<SceneObject> parent, const Vec3& localPosition, const Quat& localRotation) {
  order.parent = parent;
  order.position = parent ? parent->PointToWorld(localPosition) : localPosition;
  order.rotation = parent ? parent->Rotation() * localRotation : localRotation;
}

std::string EffectManager::VariantOf(std::string_view path, std::string_view suffix) {
  std::string variant = std::string(path).append(suffix);
  if (!suffix.empty() && !ResourceManager::I()->GetAsset<Template>(variant)) variant.resize(path.size());
  return variant;
}

Ref<SceneObject> EffectManager::CreateEffect(const EffectOrder& order) {
  if (IsBlindServer() || order.path.empty()) return nullptr;
  const AssetRef<Template> prefab = ResourceManager::I()->GetAsset<Template>(order.path);
  if (!prefab) {
    WarnOnce(order.path, "is not loaded");
    return nullptr;
  }

  const SceneObject& original = prefab->Root();
  Ref<SceneObject> effect = order.selfManage ? nullptr : Reuse(original, order);
  if (!effect && !order.selfManage && IsFlooded(original)) {
    WarnOnce(order.path, "plays too often at once, so some are left out");
    return nullptr;
  }
  if (!effect) effect = Make(original, order);
  effect->SetLocalScale(original.LocalScale() * order.scale);
  PlayAllIn(*effect, effect->LocalScale());
  return effect;
}

Ref<SceneObject> EffectManager::CreateEffect(std::string path, Ref<SceneObject> parent, bool selfManage) {
  EffectOrder order{.path = std::move(path), .selfManage = selfManage};
  PlaceUnder(order, parent);
  return CreateEffect(order);
}

void EffectManager::DestroyEffect(Ref<SceneObject>& effect) { Game::Fx::Stop(effect, false); }

bool EffectManager::IsFlooded(const SceneObject& original) const {
  return original.Get<DestroyTimer>() &&
         std::ranges::count(effectCache, original.name, &EffectCache::name) >= MostTimedInstances;
}

void EffectManager::WarnOnce(const std::string& path, std::string_view problem) {
  if (warnedPaths.insert(path).second) Log::Warning("The effect {} {}.", path, problem);
}

Ref<SceneObject> EffectManager::CreatePlayerEffect(const IFxPlayer* player, const EffectOrder& order) {
  const Ref<SceneObject> effect = CreateEffect(order);
  Game::Fx::ApplyPlayerTag(effect, player);
  return effect;
}

// Nothing stays of its last use: not the parent, the bone that it followed, or the parts hidden for another player.
Ref<SceneObject> EffectManager::Reuse(const SceneObject& original, const EffectOrder& order) {
  std::erase_if(effectCache,
                [](const EffectCache& cached) { return !cached.object || cached.object->IsPendingDestroy(); });
  const auto found = std::ranges::find_if(
      effectCache, [&](const EffectCache& cached) { return cached.name == original.name && !cached.IsActive(); });
  if (found == effectCache.end()) return nullptr;

  const EffectCache free = *found;  // a part that wakes up may make effects of its own
  free.object->SetParent(order.parent);
  free.object->SetPose(order.position, order.rotation);
  if (const auto follower = free.object->Get<FollowTransformAfterIK>()) follower->target = nullptr;
  for (const Ref<SceneObject>& part : free.taggedParts) {
    if (part) part->SetActive(true);
  }
  for (const Ref<IRecyclable>& part : free.recyclables) {
    if (part) part->Resume();
  }
  return free.object;
}

Ref<SceneObject> EffectManager::Make(const SceneObject& original, const EffectOrder& order) {
  const Ref<SceneObject> effect = Instantiate(original, order.position, order.rotation, order.parent);
  EffectCache cached{original.name, effect, effect->GetAllInChildren<IRecyclable>(Inactive::Include)};
  if (order.selfManage || cached.recyclables.empty()) return effect;

  for (const Ref<IRecyclable>& part : cached.recyclables) part->SetCached(true);
  for (SceneObject& part : effect->Children()) {
    if (!part.tag.empty() && part.IsActiveSelf()) cached.taggedParts.push_back(&part);
  }
  effectCache.push_back(std::move(cached));
  return effect;
}

bool EffectManager::EffectCache::IsActive() const {
  return std::ranges::any_of(recyclables, [](const Ref<IRecyclable>& part) { return part && part->IsActive(); });
}

}  // namespace Qel
