#include "render/effects/EffectManager.h"

#include <algorithm>

#include "assets/ResourceManager.h"
#include "core/pools/Rentable.h"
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

void CollectHandlers(const SceneObject& part, std::vector<Ref<IInOutHandler>>& handlers) {
  part.ForEach<IInOutHandler>([&handlers](IInOutHandler& handler) { handlers.emplace_back(&handler); });
  for (const SceneObject& child : part.Children()) CollectHandlers(child, handlers);
}

// Only the root takes the effect's scale as its initial one: its parts have that from the hierarchy already.
void PlayAllIn(const SceneObject& effect, const Vec3& scale) {
  if (const Ref<InOutEffect> root = effect.Get<InOutEffect>()) root->SetInitialScale(scale);
  const auto handlers = ListPool<Ref<IInOutHandler>>::Rent();
  CollectHandlers(effect, *handlers);
  for (const Ref<IInOutHandler>& handler : *handlers) handler->PlayIn(true);
}

}  // namespace

void PlaceUnder(EffectOrder& order, Ref<SceneObject> parent, const Vec3& localPosition, const Quat& localRotation) {
  order.parent = parent;
  order.position = parent ? parent->PointToWorld(localPosition) : localPosition;
  order.rotation = parent ? parent->Rotation() * localRotation : localRotation;
}

std::string_view EffectManager::VariantOf(std::string_view path, std::string_view suffix) {
  if (suffix.empty() || !I()) return path;
  const std::string& variant = I()->variantPath.assign(path).append(suffix);
  return ResourceManager::I()->GetAsset<Template>(variant) ? variant : path;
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

Ref<SceneObject> EffectManager::CreateEffect(std::string_view path, Ref<SceneObject> parent, bool selfManage) {
  EffectOrder order{.path = path, .selfManage = selfManage};
  PlaceUnder(order, parent);
  return CreateEffect(order);
}

void EffectManager::DestroyEffect(Ref<SceneObject>& effect) { Game::Fx::Stop(effect, false); }

bool EffectManager::IsFlooded(const SceneObject& original) const {
  return original.Get<DestroyTimer>() &&
         std::ranges::count(effectCache, original.name, &EffectCache::name) >= MostTimedInstances;
}

void EffectManager::WarnOnce(std::string_view path, std::string_view problem) {
  if (warnedPaths.contains(path)) return;
  warnedPaths.emplace(path);
  Log::Warning("The effect {} {}.", path, problem);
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

  const Ref<SceneObject> effect = found->object;
  effect->SetParent(order.parent);
  effect->SetPose(order.position, order.rotation);
  if (const auto follower = effect->Get<FollowTransformAfterIK>()) follower->target = nullptr;

  // A part that wakes up may make effects of its own, which moves the cache.
  const auto taggedParts = ListPool<Ref<SceneObject>>::Rent();
  const auto recyclables = ListPool<Ref<IRecyclable>>::Rent();
  taggedParts->assign(found->taggedParts.begin(), found->taggedParts.end());
  recyclables->assign(found->recyclables.begin(), found->recyclables.end());
  for (const Ref<SceneObject>& part : *taggedParts) {
    if (part) part->SetActive(true);
  }
  for (const Ref<IRecyclable>& part : *recyclables) {
    if (part) part->Resume();
  }
  return effect;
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
