/*
 * Spreads the active and pending-destroy states through the object tree, tells components of
 * changes, and searches for components. Both states are cached in each object and depend on its
 * parent's, so a change is passed down until it makes no difference. Searches of every scope end
 * in SearchSelf, which hands matches to a collector that can stop the search. Creation and
 * destruction are passed on to World.
 */
#include "engine/scene/SceneObject.h"

#include <algorithm>

#include "engine/base/Finally.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/scene/World.h"

namespace Qel {

Ref<SceneObject> SceneObject::Create(std::string name, Ref<SceneObject> parent) {
  // An object created below a template is part of it, and so never becomes active.
  auto* object = new SceneObject(std::move(name), parent && parent->isTemplate);
  const Ref<SceneObject> created = object;
  World::I().Place(*object, parent.Get());
  return created;
}

std::string SceneObject::Path() const { return parent ? parent->Path() + "/" + name : name; }

void SceneObject::SetLayer(int newLayer) {
  if (!LayerMask::All().Contains(newLayer)) throw std::out_of_range("there is no layer " + std::to_string(newLayer));
  if (std::exchange(layer, static_cast<uint8_t>(newLayer)) != newLayer) Tell(&Component::OnHierarchyChanged);
}

Side SceneObject::WorldSide() const {
  if (side != Side::Inherited) return side;
  return parent ? parent->WorldSide() : Side::Both;
}

void SceneObject::SetSide(Side newSide) {
  // Objects below may inherit the side, so they are told too. A layer is not inherited, so
  // SetLayer tells only its own components.
  if (std::exchange(side, newSide) != newSide) TellAllBelow(&Component::OnHierarchyChanged);
}

void SceneObject::SetActive(bool on) {
  if (std::exchange(activeSelf, on) == on) return;
  UpdateActive();
  if (parent) parent->Tell(&Component::OnChildrenChanged);
}

// First the whole tree gets its new state and can be found. Only then do callbacks run, which may change anything
// again.
void SceneObject::UpdateActive() {
  // All calls share one list, so that switching allocates nothing. A nested call uses the entries after ours.
  static auto& changed = *new std::vector<Component*>;
  const size_t first = changed.size();
  // Also runs when a callback throws. The entries go, but the capacity stays for the next call.
  const Finally done([first] { changed.resize(first); });
  SpreadActive(changed);
  // A nested call may reallocate the list, so it is read by index. That call cuts the list back to
  // our end before it returns.
  for (size_t i = first; i < changed.size(); ++i) {
    changed[i]->Sleep();
    changed[i]->Wake();
  }
}

void SceneObject::SpreadActive(std::vector<Component*>& changed) {
  const bool now = activeSelf && !isTemplate && !ending && (!parent || parent->active);
  // Objects below depend on this one only through `active`, so if that stays the same they are
  // right already. Switching an object under an inactive parent therefore lists nothing.
  if (std::exchange(active, now) == now) return;
  for (Component* component : components) {
    if (active) {
      component->EnterIndexes();
    } else {
      component->LeaveIndexes();
    }
    changed.push_back(component);
  }
  // Children come after the object's own components, so callbacks run from the top down.
  for (SceneObject* child : children) child->SpreadActive(changed);
}

void SceneObject::PropagatePendingDestroy() {
  const bool now = pendingDestroySelf || (parent && parent->pendingDestroy);
  if (std::exchange(pendingDestroy, now) == now) return;
  // A component keeps its own mark apart from the object's, so it stays marked even if the
  // object's mark is lifted.
  for (Component* component : components) component->pendingDestroy = pendingDestroy || component->pendingDestroySelf;
  for (SceneObject* child : children) child->PropagatePendingDestroy();
}

void SceneObject::Tell(void (Component::*hook)()) const {
  // The size is read each time, because a hook may add components.
  for (size_t i = 0; i < components.size(); ++i) {
    if (components[i]->awake) components[i]->Guarded(hook);
  }
}

void SceneObject::TellAllBelow(void (Component::*hook)()) const {
  // Nothing below an inactive object is active, so the walk can end here.
  if (!active) return;
  Tell(hook);
  for (size_t i = 0; i < children.size(); ++i) children[i]->TellAllBelow(hook);
}

Component& SceneObject::Attach(ComponentClass& componentClass) {
  Component& component = *components.emplace_back(componentClass.make());
  component.componentClass = &componentClass;
  component.object = this;
  component.pendingDestroy = pendingDestroy;
  // This lets SpreadMoved skip the components of objects where none watches moves.
  watchesMoves |= componentClass.watchesMoves;
  return component;
}

Component& SceneObject::Add(ComponentClass& componentClass) {
  if (!IsAlive()) ThrowMissing(typeid(SceneObject));
  Component& component = Attach(componentClass);
  // Indexes come before Wake, as in UpdateActive, so that searches find the component when its
  // callbacks run.
  if (active) component.EnterIndexes();
  component.Wake();
  return component;
}

bool SceneObject::Call(std::string_view function) const {
  bool called = false;
  // Uses |= rather than ||, which would stop calling after the first component that has the
  // function.
  ForEach<Component>([&](Component& component) { called |= component.Call(function); });
  return called;
}

void SceneObject::Search(const ComponentIndex& index, Scope scope, Inactive inactive, const Collect& collect) const {
  const auto isSearched = [inactive](const SceneObject& object) {
    return inactive == Inactive::Include || object.IsSwitchedOnAllTheWay();
  };
  if (scope == Scope::Self) {
    SearchSelf(index, collect);
  } else if (scope == Scope::Below) {
    if (isSearched(*this)) SearchBelow(index, inactive, collect);
  } else {
    // An object that is off is stepped over and does not end the search. With A above B above C
    // and only B switched off, a search from C that skips inactive objects passes C and B but
    // still looks at A.
    for (const SceneObject* object = this; object; object = object->parent) {
      if (isSearched(*object) && !object->SearchSelf(index, collect)) return;
    }
  }
}

// An object that is marked for destruction still finds the components of its own tree, which run until the frame ends.
void* SceneObject::ConvertUnlessDestroyed(const ComponentIndex& index, Component& component) const {
  return component.pendingDestroySelf && !ending ? nullptr : index.Convert(component);
}

// Returns false once the collector wants no more, and the callers pass that up to end the whole
// search. A component of another type counts as "go on".
bool SceneObject::SearchSelf(const ComponentIndex& index, const Collect& collect) const {
  return std::ranges::all_of(components, [&](Component* component) {
    void* converted = ConvertUnlessDestroyed(index, *component);
    return !converted || collect(*component, converted);
  });
}

bool SceneObject::SearchBelow(const ComponentIndex& index, Inactive inactive, const Collect& collect) const {
  return SearchSelf(index, collect) && std::ranges::all_of(children, [&](const SceneObject* child) {
           // The child's own flags are enough, because the start was checked in Search and each
           // level between on the way down. Looking at the inherited mark instead would hide the
           // children of a tree that is itself marked.
           const bool skipped = child->pendingDestroySelf || (inactive == Inactive::Skip && !child->activeSelf);
           return skipped || child->SearchBelow(index, inactive, collect);
         });
}

// Unlike `active`, this holds within a template too.
bool SceneObject::IsSwitchedOnAllTheWay() const {
  // In a live tree `active` answers at once. In a template it is false everywhere, so the own
  // flags are followed up to the root.
  return active || (activeSelf && (!parent || parent->IsSwitchedOnAllTheWay()));
}

void Destroy(Ref<SceneObject> object) {
  if (object) World::I().MarkForDestroy(*object);
}

void Destroy(Ref<Component> component) {
  if (component) World::I().MarkForDestroy(*component);
}

void DestroyNow(Ref<SceneObject> object) {
  if (object) World::I().End(*object);
}

void DestroyNow(Ref<Component> component) {
  if (component) World::I().End(*component);
}

}  // namespace Qel
