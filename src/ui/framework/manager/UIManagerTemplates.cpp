/*
 * Creates UI objects from templates and tracks them in two collections. An entry of
 * uiNotRegisteredItems is one instance with one owner, so adding a path twice gives two objects.
 * An entry of uiRegisteredItems is one instance per path, shared by a list of owners, and it goes
 * when the last of them leaves. Asynchronous loads pass through LoadTemplate, and removals through
 * RemoveWhere or UnregisterWhere, which take the condition to apply. ReleaseForLostOwners uses
 * both to clear away what destroyed owners have left behind.
 */
#include "assets/ResourceManager.h"
#include "assets/Resources.h"
#include "engine/base/Log.h"
#include "ui/framework/manager/IDisposable.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

// An owner that was never set. A destroyed owner also converts to false, but it has an identity.
bool IsNobody(UIOwner owner) { return owner.Identity() == ObjectId(); }
// Something added without an owner is therefore never taken for abandoned: it stays until it is
// removed by name of its instance or empty owner, or its object is gone.
bool HasGone(UIOwner owner) { return !owner && !IsNobody(owner); }
bool Exists(Ref<SceneObject> instance) { return instance && !instance->IsPendingDestroy(); }

bool Holds(const std::vector<UIOwner>& owners, UIOwner owner) {
  return std::ranges::find(owners, owner) != owners.end();
}

// Each part has its own try, so one that throws is logged and the others are still disposed of
// before the object is destroyed. A part may also have vanished through the disposal of an earlier
// one, hence the check in the loop.
void DisposeAndDestroy(Ref<SceneObject> instance) {
  if (!Exists(instance)) return;
  for (const Ref<IDisposable>& part : instance->GetAllInChildren<IDisposable>(Inactive::Include)) {
    try {
      if (part) part->Dispose();
    } catch (const std::exception&) {
      Log::Failure("disposing of " + instance->name);
    }
  }
  Destroy(instance);
}

}  // namespace

Task<AssetRef<Template>> UIManager::LoadTemplate(std::string path, Place place, UIOwner owner) {
  const AssetRef<Template> original = co_await Resources::LoadAsync<Template>(std::move(path));
  // The manager, the owner or the parent may have been destroyed during the load. Then the caller
  // ends here, before it instantiates or records anything. An owner that was never set passes, but
  // a null parent doesn't.
  if (!IsAlive() || HasGone(owner) || !Exists(place.parent)) throw Cancelled();
  if (original && std::ranges::find(templates, original) == templates.end()) templates.push_back(original);
  co_return original;
}

Ref<SceneObject> UIManager::AddInstance(const AssetRef<Template>& original, Place place, UIOwner owner) {
  if (!original) return nullptr;
  const Ref<SceneObject> instance = Instantiate(original, place.parent);
  uiNotRegisteredItems.push_back({instance, owner});
  return instance;
}

Task<Ref<SceneObject>> UIManager::AddAsync(Place place, std::string path, UIOwner owner) {
  const AssetRef<Template> original = co_await LoadTemplate(std::move(path), place, owner);
  co_return AddInstance(original, place, owner);
}

// Takes a template that is already loaded, so there is no wait and none of the checks that
// LoadTemplate makes after one.
Ref<SceneObject> UIManager::Add(Place place, std::string_view path, UIOwner owner) {
  return AddInstance(ResourceManager::I()->GetPreLoadUIPrefab(path), place, owner);
}

void UIManager::Remove(UIOwner owner) {
  RemoveWhere([owner](const NotRegisteredItem& item) { return item.owner == owner; });
}

void UIManager::RemoveByInstance(Ref<SceneObject> instance) {
  RemoveWhere([instance](const NotRegisteredItem& item) { return item.uiObject == instance; });
}

void UIManager::RemoveWhere(const std::function<bool(const NotRegisteredItem&)>& isMeant) {
  std::vector<NotRegisteredItem> leaving;  // disposing an item may add and remove others
  // The condition runs over the list twice, so it must give the same answers both times. The items
  // are off the list before the first disposal, so a nested removal for the same owner doesn't
  // find them again.
  std::ranges::copy_if(uiNotRegisteredItems, std::back_inserter(leaving), std::cref(isMeant));
  std::erase_if(uiNotRegisteredItems, std::cref(isMeant));
  for (const NotRegisteredItem& item : leaving) DisposeAndDestroy(item.uiObject);
}

Task<Ref<SceneObject>> UIManager::Register(Place place, std::string path, UIOwner owner) {
  const AssetRef<Template> original = co_await LoadTemplate(path, place, owner);
  if (!original) co_return nullptr;

  // Look for the instance only now, because another registration may have waited for the same load.
  Ref<SceneObject> instance = Find(path, nullptr);
  // If the shared instance was destroyed from outside, Find returns null although the entry
  // exists. The new instance then takes its place, and the earlier owners keep their hold.
  if (!instance) instance = Instantiate(original, place.parent);
  RegisteredItem& item = uiRegisteredItems[path];
  item.uiObject = instance;
  // An owner is listed once however often it registers, so a single Unregister ends its hold.
  if (!Holds(item.owners, owner)) item.owners.push_back(owner);
  co_return instance;
}

int UIManager::Unregister(UIOwner owner) {
  return UnregisterWhere([owner](const std::string&, UIOwner holder) { return holder == owner; });
}

bool UIManager::Unregister(std::string_view path, UIOwner owner) {
  // Must be read before the removal, which may erase the entry. It tells whether the path was
  // registered at all, even if only by other owners.
  const bool isRegistered = uiRegisteredItems.contains(path);
  UnregisterWhere([&](const std::string& held, UIOwner holder) { return held == path && holder == owner; });
  return isRegistered;
}

// Counts the holds that end, not the objects destroyed. With owners A and B, removing A returns 1
// and keeps the instance; removing B returns 1 again and destroys it. Empty entries are erased
// after the loop, because erasing them inside would invalidate its iterator.
int UIManager::UnregisterWhere(const std::function<bool(const std::string&, UIOwner)>& isMeant) {
  size_t count = 0;
  for (auto& [path, item] : uiRegisteredItems) {
    count += std::erase_if(item.owners, [&](UIOwner owner) { return isMeant(path, owner); });
    if (item.owners.empty()) Destroy(item.uiObject);
  }
  std::erase_if(uiRegisteredItems, [](const auto& entry) { return entry.second.owners.empty(); });
  return static_cast<int>(count);
}

void UIManager::ReleaseForLostOwners() {
  RemoveWhere([](const NotRegisteredItem& item) { return HasGone(item.owner) || !item.uiObject; });
  UnregisterWhere([](const std::string&, UIOwner owner) { return HasGone(owner); });
}

bool UIManager::Contains(std::string_view path, UIOwner owner) const {
  const auto found = uiRegisteredItems.find(path);
  return found != uiRegisteredItems.end() && Holds(found->second.owners, owner);
}

Ref<SceneObject> UIManager::Find(std::string_view path, UIOwner owner) const {
  const auto found = uiRegisteredItems.find(path);
  if (found == uiRegisteredItems.end() || !Exists(found->second.uiObject)) return nullptr;
  // With an owner that was never set, any holder will do; Register relies on this to find an
  // instance that somebody else has registered.
  return IsNobody(owner) || Holds(found->second.owners, owner) ? found->second.uiObject : nullptr;
}

std::vector<Ref<SceneObject>> UIManager::GetAllInstances(UIOwner owner) const {
  std::vector<Ref<SceneObject>> instances;
  for (const auto& [path, item] : uiRegisteredItems) {
    if (Holds(item.owners, owner) && Exists(item.uiObject)) instances.push_back(item.uiObject);
  }
  return instances;
}

}  // namespace Qel
