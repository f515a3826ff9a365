/*
 * Makes, pools and sorts the elements that float over things in the world. AddObject creates an
 * element and registers its follower for sorting, and TakeFromPool builds on it to reuse elements
 * by template path. A pooled element reports the end of its life through onLifespanEnd, whose
 * handler hides it and returns it to its pool. Sorting runs at intervals, not on each frame.
 */
#include "battle/hud/floats/UIFloatRoot.h"

#include "battle/hud/HudParts.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

const Registered<UIFloatRoot> registered;

}  // namespace

void UIFloatPooled::Fields(FieldVisitor& f) { f("duration", duration); }

void UIFloatPooled::FrameStep() {
  lifeTime += Time::Delta();
  if (lifeTime >= duration) onLifespanEnd();
}

void UIFloatPooled::OnPopFromPool() {
  lifeTime = 0;
  // A fresh element lies on top until the next sorting puts it in its place by depth.
  object->SetAsLastSibling();
  object->SetActive(true);
}

void UIFloatRoot::Fields(FieldVisitor& f) { f("rootDefault", rootDefault); }

// The next cockpit takes the root over, and with it the pools.
void UIFloatRoot::Dispose() {
  // Inactive ones are included because the whole root may be switched off while elements are still
  // live. The check on their own active flag skips those already in a pool, which would otherwise
  // be pushed twice.
  for (const Ref<UIFloatPooled>& element : rootDefault->GetAllInChildren<UIFloatPooled>(Inactive::Include)) {
    if (element->object->IsActiveSelf()) element->onLifespanEnd();
  }
}

void UIFloatRoot::Remove(UIOwner owner) { UIManager::I()->Remove(owner); }

void UIFloatRoot::SetEnable(bool enable, UI::DisableFlag reason) {
  rootDefault->SetActive(Allow(disableFlag, enable, reason));
}

Ref<SceneObject> UIFloatRoot::AddObject(std::string_view path, UIOwner owner) {
  const Ref<SceneObject> element = UIManager::I()->Add(rootDefault, path, owner);
  if (!element) throw std::runtime_error(fmt::format("the template {} is not preloaded", path));
  if (const auto follower = element->Get<FollowTransform3DTo2D>()) uiOthers.push_back(follower);
  return element;
}

Ref<UIFloatPooled> UIFloatRoot::TakeFromPool(std::string_view path) {
  Pool& pool = objectPool[path];
  Ref<UIFloatPooled> element = pool.spares.Pop();
  if (!element) {
    element = Add<UIFloatPooled>(path, this);
    // The handler is added once, when the element is made, and serves all its later uses. It may
    // hold a reference to the pool because a std::map doesn't move its entries when others are
    // added.
    element->onLifespanEnd.Add(this, [element, &pool] {
      element->OnPushToPool();
      pool.spares.Push(element);
      --pool.liveCount;
    });
  }
  // Counted only after Add has succeeded, since that throws if the template is missing.
  ++pool.liveCount;
  element->OnPopFromPool();
  return element;
}

size_t UIFloatRoot::CountLive(std::string_view path) const {
  const auto pool = objectPool.find(path);
  return pool == objectPool.end() ? 0 : pool->second.liveCount;
}

void UIFloatRoot::FrameStep() {
  elapsedTime += Time::UnscaledDelta();
  if (elapsedTime < UpdateInterval) return;
  elapsedTime = 0;
  SortByDepth();
}

// The visible elements end the list of children, with the nearest last.
void UIFloatRoot::SortByDepth() {
  using Follower = Ref<FollowTransform3DTo2D>;
  // Destroyed followers must go first, as the steps below dereference all that remain.
  std::erase_if(uiOthers, [](const Follower& follower) { return !follower; });
  const auto visible = std::ranges::partition(
      uiOthers, [](const Follower& follower) { return !follower->IsActiveAndEnabled() || !follower->IsVisible(); });
  // Depths of 30, 10 and 20 are sorted to 30, 20, 10, so the nearest is moved to the end last. At
  // equal depth the lower priority ends up on top.
  std::ranges::sort(visible, std::greater(),
                    [](const Follower& one) { return std::pair(one->Depth(), one->priority); });
  for (const Follower& follower : visible) follower->object->SetAsLastSibling();
}

}  // namespace Qel
