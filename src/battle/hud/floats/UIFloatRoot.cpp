#include "battle/hud/floats/UIFloatRoot.h"

#include "battle/hud/HudParts.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

const Registered<UIFloatRoot> registered;

bool IsLive(const Ref<UIFloatPooled>& element) { return element && element->IsLive(); }

}  // namespace

void UIFloatPooled::Fields(FieldVisitor& f) { f("duration", duration); }

void UIFloatPooled::FrameStep() {
  lifeTime += Time::Delta();
  if (lifeTime >= duration) object->SetActive(false);
}

void UIFloatPooled::Revive() {
  lifeTime = 0;
  object->SetAsLastSibling();
  object->SetActive(true);
}

void UIFloatRoot::Fields(FieldVisitor& f) { f("rootDefault", rootDefault); }

void UIFloatRoot::Dispose() {
  for (const auto& [path, elements] : objectPool) {
    for (const Ref<UIFloatPooled>& element : elements) {
      if (element) element->object->SetActive(false);
    }
  }
}

void UIFloatRoot::SetEnable(bool enable, UI::DisableFlag reason) {
  rootDefault->SetActive(Allow(disableFlag, enable, reason));
}

Ref<SceneObject> UIFloatRoot::AddObject(std::string_view path, UIOwner owner) {
  const Ref<SceneObject> element = UIManager::I()->Add(rootDefault, path, owner);
  if (!element) throw std::runtime_error(fmt::format("the template {} is not preloaded", path));
  if (const auto follower = element->Get<FollowTransform3DTo2D>()) followers.push_back(follower);
  return element;
}

Ref<UIFloatPooled> UIFloatRoot::TakeFromPool(std::string_view path) {
  std::vector<Ref<UIFloatPooled>>& pool = objectPool[path];
  std::erase_if(pool, [](const Ref<UIFloatPooled>& element) { return !element; });
  auto spare = std::ranges::find_if_not(pool, &IsLive);
  if (spare == pool.end()) spare = pool.insert(spare, Add<UIFloatPooled>(path, this));
  (*spare)->Revive();
  return *spare;
}

size_t UIFloatRoot::CountLive(std::string_view path) const {
  const auto pool = objectPool.find(path);
  return pool == objectPool.end() ? 0 : std::ranges::count_if(pool->second, &IsLive);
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
  std::erase_if(followers, [](const Follower& follower) { return !follower; });
  const auto visible = std::ranges::partition(
      followers, [](const Follower& follower) { return !follower->IsActiveAndEnabled() || !follower->IsVisible(); });
  std::ranges::sort(visible, std::greater(),
                    [](const Follower& one) { return std::pair(one->Depth(), one->priority); });
  for (const Follower& follower : visible) follower->object->SetAsLastSibling();
}

}  // namespace Qel
