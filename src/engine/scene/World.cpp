/*
 * Runs the scene library's share of a frame: components start, take their steps, and marked
 * objects are destroyed in a pass of their own. Marking only sets flags and queues the object;
 * DestroyPending later hands it to End, which also serves immediate destruction. Callbacks may
 * create or destroy objects at almost any point here, so the queues are walked by index and flags
 * are set before foreign code runs.
 */
#include "engine/scene/World.h"

#include "engine/frame/Frame.h"
#include "engine/scene/Scene.h"

namespace Qel {
namespace {

const FramePass fixedSteps(FrameStage::FixedSteps, "Components", [] { World::I().RunStep(Step::Fixed); });
const FramePass frameSteps(FrameStage::FrameSteps, "Components", [] { World::I().RunStep(Step::Frame); });
const FramePass afterAnimationSteps(FrameStage::AfterAnimationSteps, "Components",
                                    [] { World::I().RunStep(Step::AfterAnimation); });
const FramePass lateSteps(FrameStage::LateSteps, "Components", [] { World::I().RunStep(Step::Late); });
const FramePass destruction(FrameStage::Destruction, "Destroyed objects", [] { World::I().DestroyPending(); });

}  // namespace

World& World::I() {
  // Not deleted at exit, so it can still be used while static objects are being destroyed.
  static auto* world = new World;
  return *world;
}

void World::Place(SceneObject& object, SceneObject* parent) {
  // Only a root gets a scene; a child finds its own through its parent.
  object.Link(parent, parent ? nullptr : Scenes::I()->Active().Get());
  // Comes before UpdateActive, so that a tree placed under a marked parent is already marked when
  // its activity is worked out.
  object.PropagatePendingDestroy();
  object.UpdateActive();
  if (parent) parent->Tell(&Component::OnChildrenChanged);
}

void World::RunStep(Step step) {
  for (size_t i = 0; i < starting.size(); ++i) {  // OnStart may add more
    // Components that are gone by now yield null and are skipped. Starting comes before the step,
    // whichever kind it is, so OnStart precedes a queued component's first step.
    if (Component* component = starting[i].Get()) component->Start();
  }
  starting.clear();
  ComponentClass::RunStep(step);
}

void World::MarkForDestroy(SceneObject& object) {
  // A second mark changes nothing, so an object is queued and its parent told only once.
  if (std::exchange(object.pendingDestroySelf, true)) return;
  pendingDestroy.emplace_back(&object);
  object.PropagatePendingDestroy();
  if (object.parent) object.parent->Tell(&Component::OnChildrenChanged);
}

void World::MarkForDestroy(Component& component) {
  if (std::exchange(component.pendingDestroySelf, true)) return;
  component.pendingDestroy = true;
  pendingDestroy.emplace_back(&component);
}

void World::DestroyPending() {
  for (size_t i = 0; i < pendingDestroy.size(); ++i) {  // an OnDestroy may add more
    if (const Ref<SceneObject> object = pendingDestroy[i].As<SceneObject>()) {
      End(*object);
    } else {
      DestroyNow(pendingDestroy[i].As<Component>());
    }
  }
  pendingDestroy.clear();
}

// The whole tree is disabled, then gets OnDestroy while all its references still work, and only then is retired.
void World::End(SceneObject& object) {
  if (std::exchange(object.ending, true)) return;
  // True if the parent still counted this object. If it was marked earlier, MarkForDestroy has
  // already told the parent.
  const bool wasCounted = !std::exchange(object.pendingDestroySelf, true);
  object.PropagatePendingDestroy();
  object.UpdateActive();
  NotifyDestroy(object);

  // Held as a Ref because Unlink clears the pointer, and Retire may run code that destroys the
  // parent.
  const Ref<SceneObject> parent = object.parent;
  object.Unlink();
  Retire(object);
  if (parent && wasCounted) parent->Tell(&Component::OnChildrenChanged);
}

void World::End(Component& component) {
  if (component.ending) return;
  component.NotifyDestroy();
  if (component.object) std::erase(component.object->components, &component);
  Lifetime::Retire(component);
}

void World::NotifyDestroy(SceneObject& object) {
  object.ending = true;
  // OnDestroy may remove other entries from these lists. In that case the same index is visited again.
  const auto forEach = [](const auto& list, auto visit) {
    for (size_t i = 0; i < list.size();) {
      auto* const entry = list[i];
      visit(*entry);
      // In [A, B, C], if B's OnDestroy removes A, C moves to index 1. The entry there is no longer
      // B, so the index stays and C is next.
      if (i < list.size() && list[i] == entry) ++i;
    }
  };
  forEach(object.components, [](Component& component) { component.NotifyDestroy(); });
  forEach(object.children, [this](SceneObject& child) { NotifyDestroy(child); });
}

// Retiring cancels tasks, which may run any code, so each object is removed from the tree first.
void World::Retire(SceneObject& object) {
  object.ending = true;
  // Both lists are checked anew each time, since a cancelled task may have changed them. Children
  // go before components, and the object itself goes last.
  while (!object.children.empty() || !object.components.empty()) {
    if (!object.children.empty()) {
      SceneObject& child = *object.children.back();
      child.Unlink();
      Retire(child);
    } else {
      Component& component = *object.components.back();
      object.components.pop_back();
      // Set first, so that a call of World::End for this component from a cancelled task returns
      // at once.
      component.ending = true;
      Lifetime::Retire(component);
    }
  }
  Lifetime::Retire(object);
}

}  // namespace Qel
