/*
 * Plays effects from templates and keeps their instances for reuse. CreateEffect finds the
 * template by path, GetOrCreateEffectObject wakes a resting instance of the same name or makes a
 * new one, and PlayAllIn then starts its parts. An instance enters `effectCache` only if it has
 * recyclable parts, since these tell when it is over. FrameStep takes finished instances away from
 * their parents, so that they do not die with them, and GetCachedEffectObject forgets those that
 * were destroyed.
 */
#include "render/effects/EffectManager.h"

#include <algorithm>

#include "assets/ResourceManager.h"
#include "core/pools/Rentable.h"
#include "engine/base/Log.h"
#include "engine/rig/FollowTransform.h"
#include "engine/scene/Template.h"
#include "render/effects/DestroyTimer.h"
#include "render/effects/HeldEffect.h"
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
  // The handlers are gathered before the first one plays, so one that changes the hierarchy does
  // not disturb the walk.
  const auto handlers = ListPool<Ref<IInOutHandler>>::Rent();
  CollectHandlers(effect, *handlers);
  for (const Ref<IInOutHandler>& handler : *handlers) handler->PlayIn(/*reset=*/true);
}

}  // namespace

void PlaceUnder(EffectOrder& order, Ref<SceneObject> parent, const Vec3& localPosition, const Quat& localRotation) {
  order.parent = parent;
  order.position = parent ? parent->PointToWorld(localPosition) : localPosition;
  order.rotation = parent ? parent->Rotation() * localRotation : localRotation;
}

void EffectManager::FrameStep() {
  for (EffectCache& cached : effectCache) {
    if (!cached.hasParent || !cached.object || cached.object->IsPendingDestroy() || cached.IsActive()) continue;
    // Cleared with the detachment, so a resting instance is handled once per use.
    cached.hasParent = false;
    cached.object->SetParent(nullptr);
  }
}

// The result may point into `variantPath`, which the next call can overwrite, so use it before
// then. The plain path comes back if the variant is not loaded.
std::string_view EffectManager::VariantOf(std::string_view path, std::string_view suffix) {
  if (path.empty() || suffix.empty() || !I()) return path;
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
  const Ref<SceneObject> effect = GetOrCreateEffectObject(original, order);
  if (!effect) return nullptr;
  // Starts from the template's scale, because a reused instance still has that of its last use: 2
  // * 1.5 gives 3 each time.
  effect->SetLocalScale(original.LocalScale() * order.scale);
  PlayAllIn(*effect, effect->LocalScale());
  return effect;
}

Ref<SceneObject> EffectManager::CreateEffect(std::string_view path, Ref<SceneObject> parent, bool selfManage) {
  EffectOrder order{.path = path, .selfManage = selfManage};
  PlaceUnder(order, parent);
  return CreateEffect(order);
}

void EffectManager::DestroyEffect(Ref<SceneObject>& effect) { Game::Fx::Stop(effect, /*moveSceneRoot=*/false); }

// Limits only effects that end by themselves. It is asked after the search for a resting instance
// has failed, so the instances it counts are all in use.
bool EffectManager::IsFlooded(const SceneObject& original) const {
  const Ref<InOutEffect> phases = original.Get<InOutEffect>();
  return (original.Get<DestroyTimer>() || (phases && phases->outTimer.isEnabled)) &&
         std::ranges::count(effectCache, original.name, &EffectCache::name) >= MostTimedInstances;
}

void EffectManager::WarnOnce(std::string_view path, std::string_view problem) {
  // The path alone counts, so after one problem with it, another is not reported.
  if (warnedPaths.contains(path)) return;
  warnedPaths.emplace(path);
  Log::Warning("The effect {} {}.", path, problem);
}

Ref<SceneObject> EffectManager::CreatePlayerEffect(const IFxPlayer* player, const EffectOrder& order) {
  const Ref<SceneObject> effect = CreateEffect(order);
  Game::Fx::ApplyPlayerTag(effect, player);
  return effect;
}

Ref<SceneObject> EffectManager::GetOrCreateEffectObject(const SceneObject& original, const EffectOrder& order) {
  // The caller looks after this instance: it is not cached, and does not count towards the limit.
  if (order.selfManage) return Instantiate(original, order.position, order.rotation, order.parent);
  if (EffectCache* free = GetCachedEffectObject(original.name)) {
    const Ref<SceneObject> effect = free->object;
    // Must come before Resume, which can move the record and leave `free` dangling.
    free->hasParent = bool(order.parent);
    free->Resume(order);
    return effect;
  }
  if (IsFlooded(original)) {
    WarnOnce(order.path, "plays too often at once, so some are left out");
    return nullptr;
  }

  const Ref<SceneObject> effect = Instantiate(original, order.position, order.rotation, order.parent);
  EffectCache cached{.name = original.name, .object = effect, .hasParent = bool(order.parent)};
  cached.SetupCacheManage();
  // Without recyclable parts IsActive would be false at once, and the instance would be reused
  // while it still plays.
  if (!cached.recyclables.empty()) effectCache.push_back(std::move(cached));
  return effect;
}

EffectManager::EffectCache* EffectManager::GetCachedEffectObject(const std::string& name) {
  std::erase_if(effectCache, [this](const EffectCache& cached) {
    if (cached.object && !cached.object->IsPendingDestroy()) return false;
    if (cached.hasParent && lostNames.insert(cached.name).second) {
      Log::Info("An instance of the effect {} was destroyed with its parent.", cached.name);
    }
    return true;
  });
  const auto found = std::ranges::find_if(
      effectCache, [&](const EffectCache& cached) { return cached.name == name && !cached.IsActive(); });
  return found == effectCache.end() ? nullptr : &*found;
}

void EffectManager::EffectCache::SetupCacheManage() {
  // Parts that are switched off count too, as they may wake later. SetCached makes a DestroyTimer
  // suspend itself instead of destroying the object.
  recyclables = object->GetAllInChildren<IRecyclable>(Inactive::Include);
  for (const Ref<IRecyclable>& part : recyclables) part->SetCached(true);
  for (SceneObject& part : object->Children()) {
    // Parts that are off in the new instance are left out, so Resume does not switch them on.
    if (!part.tag.empty() && part.IsActiveSelf()) taggedParts.push_back(&part);
  }
}

// Resets what the last use has changed: the parent, the followed bone, and the parts hidden for another player.
void EffectManager::EffectCache::Resume(const EffectOrder& order) const {
  // Works on copies: a part that wakes up may create effects of its own, which moves this record in memory.
  const Ref<SceneObject> effect = object;
  const auto parts = ListPool<Ref<SceneObject>>::Rent();
  const auto resting = ListPool<Ref<IRecyclable>>::Rent();
  parts->assign(taggedParts.begin(), taggedParts.end());
  resting->assign(recyclables.begin(), recyclables.end());

  HeldEffect::OnReused(*effect);
  effect->SetParent(order.parent);
  effect->SetPose(order.position, order.rotation);
  if (const auto follower = effect->Get<FollowTransformAfterIK>()) follower->target = nullptr;
  for (const Ref<SceneObject>& part : *parts) {
    if (part) part->SetActive(true);
  }
  // A part may have been destroyed since, even by another part that has just resumed.
  for (const Ref<IRecyclable>& part : *resting) {
    if (part) part->Resume();
  }
}

// One active part keeps the whole effect in use: with timers of 1 and 3 seconds it is free after
// 3.
bool EffectManager::EffectCache::IsActive() const {
  return std::ranges::any_of(recyclables, [](const Ref<IRecyclable>& part) { return part && part->IsActive(); });
}

}  // namespace Qel
